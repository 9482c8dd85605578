#pragma once

#include "assets/delivery/resident/WebGLAssetPools.h"
#include "assets/delivery/tables/WebGLDatabase.h"
#include "assets/pools/AssetLoan.h"
#include "assets/pools/typed/ISpritePools.h"
#include "core/util/Singleton.h"
#include "engine/animation/AnimationClip.h"
#include "engine/animation/Avatar.h"
#include "engine/animation/Skeletal.h"
#include "engine/graphics/resources/Mesh.h"
#include "engine/ui/graphics/Sprite.h"

namespace client {

/// The base class of the pools for the single types of assets. Components and services borrow their assets:
///     AssetLoan<Mesh> mesh = MeshPools::Instance().Borrow(guidStrId, LoadPriority::High);
/// `WebGLAssetPools` explains requests and references.
template <class Asset>
class TypedPool {
public:
    void Update() { pools.Update(); }
    void OnGameStop() { pools.Destroy(); }

    AssetLoan<Asset> Borrow(const std::string& bundleName, const std::string& assetName, LoadPriority loadPriority,
                            MemoryTag memoryTag = MemoryTag::Defualt) {
        return AssetLoan<Asset>(std::make_shared<AssetLoanRequest>(pools, bundleName, assetName, loadPriority, memoryTag));
    }
    /// `guidStrId` is the string id of the asset's GUID. Returns an empty loan if it is unknown.
    AssetLoan<Asset> Borrow(std::int32_t guidStrId, LoadPriority loadPriority, MemoryTag memoryTag = MemoryTag::Defualt) {
        std::string bundle, asset;
        if (!WebGLDatabase::GuidToPath(guidStrId, bundle, asset)) return {};
        return Borrow(bundle, asset, loadPriority, memoryTag);
    }

    void TryChangeLoadPriority(const std::string& bundleName, const std::string& assetName, LoadPriority loadPriority) {
        pools.TryChangeLoadPriority(bundleName, assetName, loadPriority);
    }

    WebGLAssetPools pools;

protected:
    using Text = const std::string&;

    /// With `isForScripts`, `AssetLoadPools` uses this pool, too.
    void Start(const WebGLAssetPools::Setting& setting, bool isForScripts = true);

    Ref<Asset> TryGet(Text bundle, Text asset) { return As<Asset>(pools.TryGetAsset(bundle, asset).Get()); }
    Ref<Asset> TryGetOrLoad(Text bundle, Text asset, LoadPriority priority, bool isRetry, MemoryTag tag = MemoryTag::Defualt) {
        return As<Asset>(pools.TryGetOrLoadAsset(bundle, asset, priority, isRetry, tag).Get());
    }
};

class AnimationClipPools final : public TypedPool<AnimationClip>, public Singleton<AnimationClipPools> {
public:
    void Initialize();

    Ref<AnimationClip> TryGetClip(Text bundleName, Text assetName) { return TryGet(bundleName, assetName); }
    bool TryLoadClip(Text bundleName, Text assetName, LoadPriority loadPriority, bool isRetryDownloadAgain) {
        return pools.TryLoadAsset(bundleName, assetName, loadPriority, isRetryDownloadAgain);
    }
    Ref<AnimationClip> TryGetOrLoadClip(Text bundleName, Text assetName, LoadPriority loadPriority, bool isRetryDownloadAgain) {
        return TryGetOrLoad(bundleName, assetName, loadPriority, isRetryDownloadAgain);
    }
    void ReleaseClip(Text bundleName, Text assetName) { pools.ReleaseAsset(bundleName, assetName); }
    void TryCancleLoadAsset(Text bundleName, Text assetName) { pools.TryCancleLoadAsset(bundleName, assetName); }
    int GetClipCount() const { return pools.assetCount; }
};

class AvatarPools final : public TypedPool<Avatar>, public Singleton<AvatarPools> {
public:
    void Initialize();
};

class MeshPools final : public TypedPool<Mesh>, public Singleton<MeshPools> {
public:
    void Initialize();

    Ref<Mesh> TryGetOrLoadMesh(Text bundleName, Text assetName, LoadPriority loadPriority, bool isRetryDownloadAgain,
                               MemoryTag memoryTag = MemoryTag::Defualt) {
        return TryGetOrLoad(bundleName, assetName, loadPriority, isRetryDownloadAgain, memoryTag);
    }
    void ReleaseMesh(Text bundleName, Text assetName) { pools.ReleaseAsset(bundleName, assetName); }
    void TryCancleLoadAsset(Text bundleName, Text assetName) { pools.TryCancleLoadAsset(bundleName, assetName); }
    int GetMeshCount() const { return pools.assetCount; }
    int GetMeshSize() const { return pools.assetSize; }
    std::int64_t GetTotalLoadMeshSize() const { return pools.totalLoadAssetSize; }
};

/// Loads templates. The attach components at their root are prepared before the first copy is created.
class TemplatePools final : public TypedPool<SceneObject>, public Singleton<TemplatePools>, private WebGLAssetPools::IAssetPool {
public:
    void Initialize();
    void OnGameStop();

    Ref<SceneObject> DetectionTemplate(Text bundleName, Text assetName) const {
        return As<SceneObject>(pools.DetectionAsset(bundleName, assetName).Get());
    }
    bool IsLoadTemplateFail(Text bundleName, Text assetName) const { return pools.IsLoadAssetFail(bundleName, assetName); }
    Ref<SceneObject> TryGetOrLoadTemplate(Text bundleName, Text assetName, LoadPriority loadPriority, bool isRetryDownloadAgain) {
        return TryGetOrLoad(bundleName, assetName, loadPriority, isRetryDownloadAgain);
    }
    void ReleaseTemplate(Text bundleName, Text assetName) { pools.ReleaseAsset(bundleName, assetName); }
    int GetTemplateCount() const { return pools.assetCount; }

private:
    void OnLoadAsset(Text bundleName, Text assetName, const Ref<AssetBundle>& bundle, Object& asset) override;
    void OnUnloadAsset(Text bundleName, Text assetName, Object& asset) override;
};

class TexturePools final : public TypedPool<Texture>, public Singleton<TexturePools>, private WebGLAssetPools::IAssetPool {
public:
    void Initialize();

    bool IsExistsTexture(Text bundleName, Text assetName) const { return pools.IsExistsAsset(bundleName, assetName); }
    bool IsLoadTextureFail(Text bundleName, Text assetName) const { return pools.IsLoadAssetFail(bundleName, assetName); }
    bool TryLoadTexture(Text bundleName, Text assetName, LoadPriority loadPriority, bool isRetryDownloadAgain,
                        MemoryTag memoryTag = MemoryTag::Defualt) {
        return pools.TryLoadAsset(bundleName, assetName, loadPriority, isRetryDownloadAgain, memoryTag);
    }
    Ref<Texture> TryGetTexture(Text bundleName, Text assetName) { return TryGet(bundleName, assetName); }
    Ref<Texture> TryGetOrLoadTexture(Text bundleName, Text assetName, LoadPriority loadPriority, bool isRetryDownloadAgain,
                                     MemoryTag memoryTag = MemoryTag::Defualt) {
        return TryGetOrLoad(bundleName, assetName, loadPriority, isRetryDownloadAgain, memoryTag);
    }
    void ReleaseTexture(Text bundleName, Text assetName) { pools.ReleaseAsset(bundleName, assetName); }
    void TryCancleLoadTexture(Text bundleName, Text assetName) { pools.TryCancleLoadAsset(bundleName, assetName); }
    int GetTextureCount() const { return pools.assetCount; }
    int GetTextureSize() const { return pools.assetSize; }
    std::int64_t GetTotalLoadTextureSize() const { return pools.totalLoadAssetSize; }

private:
    void OnUnloadAsset(Text bundleName, Text assetName, Object& asset) override;
};

/// Loads the data of 2D figures with bones.
class SkeletonDataAssetPools final : public TypedPool<skeletal::SkeletonData>,
                                     public Singleton<SkeletonDataAssetPools>,
                                     private WebGLAssetPools::IAssetPool {
public:
    void Initialize();

    Ref<skeletal::SkeletonData> TryGetSkeleton(Text bundleName, Text assetName) { return TryGet(bundleName, assetName); }
    bool TryLoadSkeleton(Text bundleName, Text assetName, LoadPriority loadPriority, bool isRetryDownloadAgain = false) {
        return pools.TryLoadAsset(bundleName, assetName, loadPriority, isRetryDownloadAgain);
    }
    void ReleaseSkeleton(Text bundleName, Text assetName) { pools.ReleaseAsset(bundleName, assetName); }
    void TryCancleLoadSkeleton(Text bundleName, Text assetName) { pools.TryCancleLoadAsset(bundleName, assetName); }
    int GetSkeletonCount() const { return pools.assetCount; }

private:
    void OnUnloadAsset(Text bundleName, Text assetName, Object& asset) override;
};

/// Loads single sprites. `SpriteAtlasPools` provides those of an atlas.
class SpritePools final : public TypedPool<Sprite>, public Singleton<SpritePools>, public ISpritePools {
public:
    void Initialize();

    AssetLoan<Sprite> BorrowSprite(Text bundleName, Text assetName, WebGLAliasAtlas::AliasAtlasType,
                                   LoadPriority loadPriority) override {
        return Borrow(bundleName, assetName, loadPriority);
    }
    Ref<Sprite> TryGetOrLoadSprite(Text bundleName, Text assetName, WebGLAliasAtlas::AliasAtlasType, LoadPriority loadPriority,
                                   bool isRetryDownloadAgain) override {
        return TryGetOrLoad(bundleName, assetName, loadPriority, isRetryDownloadAgain);
    }
    void ReleaseSprite(Text bundleName, Text assetName) override { pools.ReleaseAsset(bundleName, assetName); }
    void TryCancleLoadAsset(Text bundleName, Text assetName) override { pools.TryCancleLoadAsset(bundleName, assetName); }
    int GetSpriteCount() const { return pools.assetCount; }
    int GetTextureSize() const { return pools.assetSize; }
    std::int64_t GetTotalLoadTextureSize() const { return pools.totalLoadAssetSize; }
};

}    // namespace client
