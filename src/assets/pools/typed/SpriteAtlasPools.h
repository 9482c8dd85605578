#pragma once

#include <map>
#include <set>
#include <unordered_map>
#include <vector>

#include "assets/pools/typed/TypedPools.h"

namespace client {

class ImageAttach;

/// Provides sprites from the atlases of UI bundles. Each such bundle contains one atlas, "images_atlas.atlas". A sprite is
/// created at its first request, and kept with its atlas:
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

    /// Returns the sprite only if it has already been created.
    Ref<Sprite> TryGetSprite(Text bundleName, Text spriteName);
    /// Loads the sprite without adding a reference. Returns false until it is loaded.
    bool TryLoadSprite(Text bundleName, Text spriteName, AliasAtlasType aliasAtlasType, LoadPriority loadPriority,
                       bool isRetryDownloadAgain);
    /// Counts a request that waits for the atlas. Loading is cancelled when all counted requests have been cancelled.
    void IncReqLoadCount(Text bundleName);

    bool IsExistsSprite(Text bundleName, Text spriteName) const;
    bool IsExistsAtlas(Text bundleName) const;
    /// True if the atlas does not contain the sprite, or could not be loaded.
    bool IsLoadSpriteFail(Text bundleName, Text spriteName) const;

    // Images with sprites from the atlas for new players. Once the player has passed its levels, they change to other atlases, so
    // that it can be unloaded.
    void TryAddXinshou0AliasAtlasImageAttach(ImageAttach& imageAttach, Text bundleName);
    void TryRemoveXinshou0AliasAtlasImageAttach(const ImageAttach& imageAttach);

    // Statistics: the number of atlas textures, and their bytes.
    int GetSpriteAtlasCount() const { return atlasCount; }
    int GetSpriteAtlasMemSize() const { return atlasMemSize; }
    std::int64_t GetTotalLoadTextureSize() const { return totalLoadAssetSize; }

private:
    enum class LoadState { None, Loading, Loaded };
    struct SpriteAtlasItem {
        Ref<SpriteAtlas> atlas;
        LoadState loadState = LoadState::None;    // with `Loaded`, it holds a reference in the asset pool
        MemoryTag memoryTag = MemoryTag::Defualt;
        std::unordered_map<std::string, Ref<Sprite>> sprites;
        std::set<std::string> errorSprite;    // names missing in the atlas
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
    bool hasNewSprite = false;    // since the last `Update`
    bool isNeedCheckAliasAtlasWarm = true;
};

}    // namespace client
