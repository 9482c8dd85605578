/*
 * Borrows the figure named by bundle and asset while enabled, and hands it to the graphic when it
 * arrives. `OnEnabled` already tries once, so a figure that is in memory does not wait for the
 * next `OnFrame`.
 */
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
    // Read before anything changes. The old figure is taken off and returned before the new names
    // are set; a disabled component just stores the names for its next `OnEnabled`.
    const bool isOn = IsActiveAndEnabled();
    if (isOn) OnDisabled();
    bundleName = std::move(bundle);
    assetName = std::move(asset);
    if (isOn) OnEnabled();
}

void SkeletonDataAttach::OnEnabled() {
    if (bundleName.empty() || assetName.empty()) return;
    data = SkeletonDataAssetPools::Instance().Borrow(bundleName, assetName, LoadPriority::UIRenderSync);
    TryShow();
}

void SkeletonDataAttach::TryShow() {
    if (const Ref<skeletal::SkeletonData> arrived = data.TryGet()) Show(arrived);
}

void SkeletonDataAttach::OnDisabled() {
    // The graphic must let go of the figure before the loan is returned. If nothing has arrived,
    // nothing was shown, and the graphic is left alone.
    if (data.Get()) Show(nullptr);
    data.Return();
}

void SkeletonDataAttach::Show(const Ref<skeletal::SkeletonData>& shown) {
    if (auto* graphic = owner.GetComponent<skeletal::SkeletonGraphic>()) graphic->SetData(shown);
}

}    // namespace client
