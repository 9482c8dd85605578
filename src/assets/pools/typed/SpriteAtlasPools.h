#pragma once

#include <map>
#include <set>
#include <unordered_map>
#include <vector>

#include "assets/pools/typed/TypedPools.h"

namespace client {

class ImageAttach;

/// Sprites from the atlases of UI bundles: each such bundle holds one, "images_atlas.atlas". A sprite is cut when it is first
/// asked for, and kept with its atlas:
///     AssetLoan<Sprite> sword = SpriteAtlasPools::Instance().BorrowSprite("uis/icons", "sword", None, LoadPriority::UISprite);
class SpriteAtlasPools final : public TypedPool<SpriteAtlas>,
                               public Singleton<SpriteAtlasPools>,
                               public ISpritePools,
                               private WebGLAssetPools::IAssetPool {
public:
    void Initialize();
    void Update();
    void OnGameStop();

    using AliasAtlasType = WebGLAliasAtlas::AliasAtlasType;
    AssetLoan<Sprite> BorrowSprite(Text bundleName, Text spriteName, AliasAtlasType aliasAtlasType,
                                   LoadPriority loadPriority) override;
    Ref<Sprite> TryGetOrLoadSprite(Text bundleName, Text spriteName, AliasAtlasType aliasAtlasType, LoadPriority loadPriority,
                                   bool isRetryDownloadAgain) override;
    void ReleaseSprite(Text bundleName, Text spriteName) override;
    void TryCancleLoadAsset(Text bundleName, Text assetName) override;

    /// Only when it has been cut already.
    Ref<Sprite> TryGetSprite(Text bundleName, Text spriteName);
    /// Makes it ready and takes no reference. False while it is not there.
    bool TryLoadSprite(Text bundleName, Text spriteName, AliasAtlasType aliasAtlasType, LoadPriority loadPriority,
                       bool isRetryDownloadAgain);
    /// Somebody has begun to wait for the atlas. It is no longer loaded once as many have withdrawn.
    void IncReqLoadCount(Text bundleName);

    bool IsExistsSprite(Text bundleName, Text spriteName) const;
    bool IsExistsAtlas(Text bundleName) const;
    /// It will not come: its atlas lacks it, or can't be had.
    bool IsLoadSpriteFail(Text bundleName, Text spriteName) const;

    // Images that show pictures of the atlas for new players. Once the player has left its levels they change to others, so that
    // it can go.
    void TryAddXinshou0AliasAtlasImageAttach(ImageAttach& imageAttach, Text bundleName);
    void TryRemoveXinshou0AliasAtlasImageAttach(const ImageAttach& imageAttach);

    // Statistics: textures of the atlases, and bytes.
    int GetSpriteAtlasCount() const { return atlasCount; }
    int GetSpriteAtlasMemSize() const { return atlasMemSize; }
    std::int64_t GetTotalLoadTextureSize() const { return totalLoadAssetSize; }

private:
    enum class LoadState { None, Loading, Loaded };
    struct SpriteAtlasItem {
        Ref<SpriteAtlas> atlas;
        LoadState loadState = LoadState::None;    // `Loaded` holds a reference of the asset pool
        MemoryTag memoryTag = MemoryTag::Defualt;
        std::unordered_map<std::string, Ref<Sprite>> sprites;
        std::set<std::string> errorSprite;    // names that it lacks
        std::vector<Ref<Texture>> atlasTextures;
        std::int32_t textureMemSize = 0;
        int refCount = 0, reqLoadCount = 0;
        LoadPriority loadPriority = LoadPriority::UISprite;
    };

    SpriteAtlasItem* Find(Text bundleName);
    const SpriteAtlasItem* Find(Text bundleName) const { return const_cast<SpriteAtlasPools*>(this)->Find(bundleName); }
    SpriteAtlasItem& FindOrAdd(Text bundleName, LoadPriority loadPriority);
    void TryGiveBack(SpriteAtlasItem& item, Text bundleName);
    void AddSpriteAtlasTexture(SpriteAtlasItem& item, Text bundleName, const Ref<Texture>& texture);
    void Count(SpriteAtlasItem& item, int textureCount, std::int32_t size);
    void ReloadXinshuo0AliasAtalsImageAttach();
    void OnUnloadAsset(Text bundleName, Text assetName, Object& asset) override;

    std::unordered_map<std::string, SpriteAtlasItem> spriteAtlasDic;
    std::vector<Ref<Sprite>> waitDestroySprites;
    std::int32_t atlasCount = 0, atlasMemSize = 0;
    std::int64_t totalLoadAssetSize = 0;

    enum class Xinshuo0AliasImageAttachReloadState { None, WaitReload, Reload };
    Xinshuo0AliasImageAttachReloadState xinshuo0AliasAtalsReloadState = Xinshuo0AliasImageAttachReloadState::None;
    std::map<ObjectId, Ref<ImageAttach>> aliasXinshou0AtlasImageAttachs;
    bool hasNewSprite = false;    // since the last pass
    bool isNeedCheckAliasAtlasWarm = true;
};

}    // namespace client
