#include "assets/pools/typed/TypedPools.h"

#include "assets/pools/AssetLoadPools.h"
#include "assets/pools/attach/AvatarAttach.h"
#include "assets/pools/images/RawImageAttach.h"
#include "assets/pools/materials/MaterialDatas.h"

namespace client {
namespace {

template <class F>
void ForEachAttach(Object& loaded, F call) {
    if (auto* root = As<SceneObject>(&loaded))
        for (Component* component : root->GetComponents())
            if (auto* attach = As<IAssetAttach>(component)) call(*attach);
}

}    // namespace

template <class Asset>
void TypedPool<Asset>::Start(const WebGLAssetPools::Setting& setting, bool isForScripts) {
    pools.Initialize(TypeOf<Asset>(), setting);
    if (isForScripts) AssetLoadPools::AddBuiltinAssetPool(TypeOf<Asset>(), pools);
}

void AnimationClipPools::Initialize() {
    Start(
        {.maxTotalLoadCountInFrame = 7, .maxLoadCountInFrames = {1, 1, 3, 5, 8}, .loadRequester = LoadRequester::AnimationPool});
}
void AvatarPools::Initialize() { Start({.loadRequester = LoadRequester::AvatarPool}); }
void MeshPools::Initialize() { Start({.loadRequester = LoadRequester::MeshPool}); }
void TexturePools::Initialize() { Start({.loadRequester = LoadRequester::TexturePool, .assetPool = this}); }
void TexturePools::OnUnloadAsset(Text, Text, Object& asset) {
    const auto& texture = static_cast<Texture&>(asset);
    MaterialDatas::ForgetTexture(texture);
    RawImageAttach::ForgetTexture(texture);
}
void SpritePools::Initialize() { Start({.loadRequester = LoadRequester::SpritePool}); }

void TemplatePools::Initialize() {
    Start({.maxTotalLoadCountInFrame = 7,
           .maxLoadCountInFrames = {1, 1, 2, 4, 8},
           .loadRequester = LoadRequester::TemplatePool,
           .assetPool = this});
}
void TemplatePools::OnGameStop() {
    TypedPool::OnGameStop();
    AvatarAttachs::OnGameStop();    // `Destroy` does not call `OnUnloadAsset`
}
void TemplatePools::OnLoadAsset(Text, Text, const Ref<AssetBundle>&, Object& asset) {
    ForEachAttach(asset, [](IAssetAttach& attach) { attach.OnLoadTemplate(); });
}
void TemplatePools::OnUnloadAsset(Text, Text, Object& asset) {
    ForEachAttach(asset, [](IAssetAttach& attach) { attach.OnUnloadTemplate(); });
}

void SkeletonDataAssetPools::Initialize() { Start({.loadRequester = LoadRequester::SkeletonPool, .assetPool = this}, false); }
void SkeletonDataAssetPools::OnUnloadAsset(Text bundleName, Text assetName, Object& asset) {
    const auto* data = As<skeletal::SkeletonData>(&asset);
    if (!data) return;
    const int ours = AssetBundle::FindLoaded(bundleName) ? 2 : 1;    // references of the pool and of the bundle
    const bool isShown = asset.GetLife()->references > ours;         // by code without a reference from here
    const auto unload = [&](Object* part) {
        if (!isShown) DestroyNow(part);
    };
    unload(data->skeleton.Get());
    if (data->atlases.size() != 1)
        return Log::Error("[SkeletonDataAssetPools]OnUnloadAsset  Error! {0}  {1}", assetName, data->atlases.size());
    const Ref<skeletal::SkeletonAtlas>& atlas = data->atlases[0];
    if (!atlas) return;
    unload(atlas->places.Get());
    if (!atlas->pages.empty()) unload(atlas->pages[0].Get());
}

}    // namespace client
