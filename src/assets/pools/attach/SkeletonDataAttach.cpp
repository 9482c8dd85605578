#include "assets/pools/attach/SkeletonDataAttach.h"

#include "assets/pools/typed/TypedPools.h"
#include "engine/object/Describe.h"

namespace client {

void SkeletonDataAttach::Describe() {
    Description<SkeletonDataAttach>("SkeletonDataAttach")
        .Base<Component>()
        .Stored("bundleName", &SkeletonDataAttach::bundleName)
        .Stored("assetName", &SkeletonDataAttach::assetName)
        .Property("bundleName", &SkeletonDataAttach::GetBundleName)
        .Property("assetName", &SkeletonDataAttach::GetAssetName)
        .Method("SetAsset", &SkeletonDataAttach::SetAsset);
}

void SkeletonDataAttach::SetAsset(std::string bundle, std::string asset) {
    if (bundle == bundleName && asset == assetName) return;
    const bool isOn = IsActiveAndEnabled();
    if (isOn) OnDisabled();
    bundleName = std::move(bundle);
    assetName = std::move(asset);
    if (isOn) OnEnabled();
}

void SkeletonDataAttach::OnEnabled() {
    if (bundleName.empty() || assetName.empty()) return;
    SkeletonDataAssetPools::Instance().TryLoadSkeleton(bundleName, assetName, LoadPriority::UIRenderSync, true);
    state = State::Loading;
    OnFrame();    // somebody else may show it already
}

void SkeletonDataAttach::OnFrame() {
    if (state != State::Loading) return;
    const Ref<skeletal::SkeletonData> data = SkeletonDataAssetPools::Instance().TryGetSkeleton(bundleName, assetName);
    if (!data) {
        // Another one that gave up may have taken the request along.
        SkeletonDataAssetPools::Instance().TryLoadSkeleton(bundleName, assetName, LoadPriority::UIRenderSync);
        return;
    }
    state = State::Loaded;
    Show(data);
}

void SkeletonDataAttach::OnDisabled() {
    const State old = std::exchange(state, State::Resting);
    if (old == State::Loading) SkeletonDataAssetPools::Instance().TryCancleLoadSkeleton(bundleName, assetName);
    if (old != State::Loaded) return;
    Show(nullptr);
    SkeletonDataAssetPools::Instance().ReleaseSkeleton(bundleName, assetName);
}

void SkeletonDataAttach::Show(const Ref<skeletal::SkeletonData>& data) {
    if (auto* graphic = owner.GetComponent<skeletal::SkeletonGraphic>()) graphic->SetData(data);
}

}    // namespace client
