#include "assets/pools/typed/SpriteAtlasPools.h"

#include <algorithm>

#include "assets/pools/images/ImageAttach.h"
#include "core/WebGLGameEngineEvent.h"
#include "core/host/SystemInfos.h"
#include "core/log/WebGLLogs.h"
#include "engine/base/MainThread.h"

namespace client {
namespace {

const std::string imageAtlasName = "images_atlas.atlas";

/// The atlases of screens are more urgent than others.
LoadPriority PriorityOf(const std::string& bundleName) {
    using Alias = WebGLAliasAtlas;
    const std::string* const urgent[] = {&Alias::aliasAtlasAbName_Xinshou0, &Alias::aliasAtlasAbName_MainUI,
                                         &Alias::atlasABName_MainUI, &Alias::aliasAtlasAbName_MainUITask};
    for (const std::string* name : urgent)
        if (bundleName == *name) return LoadPriority::WxSync;
    for (const char* folder : {"uis/view2/", "uis/images/", "uis/icons/aliasatlas/", "uis/uires/res/"})
        if (bundleName.starts_with(folder)) return LoadPriority::UIRenderSync;
    return LoadPriority::UISprite;
}

/// A loan that waits for an atlas, and is counted by `IncReqLoadCount`.
class SpriteLoanRequest final : public AssetLoanRequest {
public:
    SpriteLoanRequest(const std::string& bundleName, const std::string& spriteName, SpriteAtlasPools::AliasAtlasType type,
                      LoadPriority loadPriority)
        : AssetLoanRequest(SpriteAtlasPools::Instance().pools, bundleName, spriteName, loadPriority, MemoryTag::Defualt),
          aliasAtlasType(type) {}

private:
    Ref<Object> Ask(bool isRetryDownloadAgain) override {
        const Ref<Sprite> sprite =
            atlases.TryGetOrLoadSprite(bundleName, assetName, aliasAtlasType, loadPriority, isRetryDownloadAgain);
        if (!std::exchange(isCounted, true)) atlases.IncReqLoadCount(bundleName);
        return sprite;
    }
    bool IsLoadFail() const override { return atlases.IsLoadSpriteFail(bundleName, assetName); }
    void ChangePriority() override { atlases.TryChangeLoadPriority(bundleName, imageAtlasName, loadPriority); }
    void Release() override { atlases.ReleaseSprite(bundleName, assetName); }
    void Cancel() override { atlases.TryCancleLoadAsset(bundleName, assetName); }

    SpriteAtlasPools& atlases = SpriteAtlasPools::Instance();
    const SpriteAtlasPools::AliasAtlasType aliasAtlasType;
    bool isCounted = false;
};

}    // namespace

void SpriteAtlasPools::Initialize() {
    Start({.maxTotalLoadCountInFrame = 7,
           .maxLoadCountInFrames = {1, 1, 3, 5, 8},
           .loadRequester = LoadRequester::SpriteAtlasPool,
           .assetPool = this});
}

void SpriteAtlasPools::Update() {
    constexpr int maxDestroyCount = 2;
    // Do this here and not while a sprite is requested, because the images that change may be the ones that request it.
    if (std::exchange(hasNewSprite, false) && xinshuo0AliasAtalsReloadState == Xinshuo0AliasImageAttachReloadState::WaitReload &&
        WebGLGameEngineEvent::roleLevel > WebGLAliasAtlas::aliasAtlasName_Xinshou0_MaxLevel)
        ReloadXinshuo0AliasAtalsImageAttach();
    pools.Update();
    for (int i = 0; i < maxDestroyCount && !waitDestroySprites.empty(); ++i) {
        DestroyNow(waitDestroySprites.back());
        waitDestroySprites.pop_back();
    }
}

void SpriteAtlasPools::OnGameStop() {
    pools.Destroy();
    spriteAtlasDic.clear();
    waitDestroySprites.clear();
    atlasCount = atlasMemSize = 0;
    aliasXinshou0AtlasImageAttachs.clear();
    xinshuo0AliasAtalsReloadState = Xinshuo0AliasImageAttachReloadState::None;
    hasNewSprite = false;
    isNeedCheckAliasAtlasWarm = true;
}

SpriteAtlasPools::SpriteAtlasItem* SpriteAtlasPools::Find(Text bundleName) {
    const auto found = spriteAtlasDic.find(bundleName);
    return found == spriteAtlasDic.end() ? nullptr : &found->second;
}

SpriteAtlasPools::SpriteAtlasItem& SpriteAtlasPools::FindOrAdd(Text bundleName, LoadPriority loadPriority) {
    const auto [place, isNew] = spriteAtlasDic.try_emplace(bundleName);
    SpriteAtlasItem& item = place->second;
    if (isNew) {
        item.loadPriority = loadPriority == LoadPriority::UISprite ? PriorityOf(bundleName) : loadPriority;
        if (item.loadPriority == LoadPriority::UISprite) item.memoryTag = MemoryTag::UIIconSpriteAtlas;
    }
    return item;
}

AssetLoan<Sprite> SpriteAtlasPools::BorrowSprite(Text bundleName, Text spriteName, AliasAtlasType aliasAtlasType,
                                                 LoadPriority loadPriority) {
    return AssetLoan<Sprite>(std::make_shared<SpriteLoanRequest>(bundleName, spriteName, aliasAtlasType, loadPriority));
}

Ref<Sprite> SpriteAtlasPools::TryGetOrLoadSprite(Text bundleName, Text spriteName, AliasAtlasType aliasAtlasType,
                                                 LoadPriority loadPriority, bool isRetryDownloadAgain) {
    if (const Ref<Sprite> sprite = TryGetSprite(bundleName, spriteName)) return sprite;
    return TryLoadSprite(bundleName, spriteName, aliasAtlasType, loadPriority, isRetryDownloadAgain)
               ? TryGetSprite(bundleName, spriteName)
               : nullptr;
}

Ref<Sprite> SpriteAtlasPools::TryGetSprite(Text bundleName, Text spriteName) {
    if (!IsExistsSprite(bundleName, spriteName)) return nullptr;
    SpriteAtlasItem& item = *Find(bundleName);
    ++item.refCount;
    return item.sprites[spriteName];
}

bool SpriteAtlasPools::TryLoadSprite(Text bundleName, Text spriteName, AliasAtlasType aliasAtlasType, LoadPriority loadPriority,
                                     bool isRetryDownloadAgain) {
    if (!pools.IsInitialized()) return false;
    SpriteAtlasItem& item = FindOrAdd(bundleName, loadPriority);
    if (item.loadState != LoadState::Loaded || !item.atlas) {    // other code may have destroyed it
        item.loadState = LoadState::Loading;
        const Ref<SpriteAtlas> atlas =
            TryGetOrLoad(bundleName, imageAtlasName, item.loadPriority, isRetryDownloadAgain, item.memoryTag);
        if (!atlas) return false;
        item.atlas = atlas;
        item.loadState = LoadState::Loaded;
    }
    Ref<Sprite>& sprite = item.sprites[spriteName];
    if (sprite && sprite->texture) return true;
    sprite = item.errorSprite.contains(spriteName) ? nullptr : item.atlas->GetSprite(spriteName);
    if (!sprite || !sprite->texture) {    // its texture may be damaged
        item.sprites.erase(spriteName);
        if (item.errorSprite.insert(spriteName).second)
            WebGLLogs::LogError(WebGLLogType::Error_One,
                                Format("[SpriteAtlasPools] TryLoadSprite，不存在Sprite {0} {1}", bundleName, spriteName));
        return false;
    }
    if (SystemInfos::s_isAssetBundle) AddSpriteAtlasTexture(item, bundleName, sprite->texture);
    hasNewSprite = true;
    if (isNeedCheckAliasAtlasWarm) WebGLAliasAtlas::TryCheckAliasAtlasWarm(bundleName, spriteName, aliasAtlasType);
    return true;
}

void SpriteAtlasPools::AddSpriteAtlasTexture(SpriteAtlasItem& item, Text bundleName, const Ref<Texture>& texture) {
    std::vector<Ref<Texture>>& textures = item.atlasTextures;
    if (!texture || std::find(textures.begin(), textures.end(), texture) != textures.end()) return;
    const std::int32_t size = WebGLMemory::CalcAssetMemSize(texture.Get());
    textures.push_back(texture);
    totalLoadAssetSize += size;
    Count(item, 1, size);
    if (!SystemInfos::GetIsDebugMode()) return;
    texture->name = bundleName;
    if (textures.size() > 1)
        Log::Error("[SpriteAtlasPools] 为了加载速度和内存释放，不建议使用1张以上2048图集，请拆分: {0}, {1}张2048", bundleName,
                   textures.size());
}

void SpriteAtlasPools::Count(SpriteAtlasItem& item, int textureCount, std::int32_t size) {
    atlasCount += textureCount;
    atlasMemSize += size;
    item.textureMemSize += size;
    WebGLMemory::graphicMem += size;
    WebGLMemory::IncMemoryTagSize(item.memoryTag, size, imageAtlasName);
}

void SpriteAtlasPools::ReleaseSprite(Text bundleName, Text spriteName) {
    SpriteAtlasItem* item = Find(bundleName);
    if (!item) return;
    if (item->refCount == 0) {
        Log::Error("[SpriteAtlasPools] ReleaseSprite!!! {0} {1}，引用小于0", bundleName, spriteName);
        return;
    }
    --item->refCount;
    TryGiveBack(*item, bundleName);
}

/// Releases the atlas if it is unused. Its sprites stay valid until it is unloaded, so that a new request can reuse them.
void SpriteAtlasPools::TryGiveBack(SpriteAtlasItem& item, Text bundleName) {
    if (item.refCount > 0 || item.loadState != LoadState::Loaded) return;
    item.loadState = LoadState::None;
    pools.ReleaseAsset(bundleName, imageAtlasName);
}

void SpriteAtlasPools::IncReqLoadCount(Text bundleName) {
    if (SpriteAtlasItem* item = Find(bundleName)) ++item->reqLoadCount;
}

void SpriteAtlasPools::TryCancleLoadAsset(Text bundleName, Text assetName) {
    SpriteAtlasItem* item = Find(bundleName);
    if (!item) return;
    if (item->reqLoadCount == 0) {
        Log::Error("[SpriteAtlasPools] TryCancleLoadAsset BigBug, 引用计数小于0, {0}, {1}, {2}", bundleName, assetName, -1);
        return;
    }
    if (--item->reqLoadCount == 0 && item->loadState == LoadState::Loading) pools.TryCancleLoadAsset(bundleName, imageAtlasName);
    TryGiveBack(*item, bundleName);    // the atlas may be loaded but lack the sprite
}

bool SpriteAtlasPools::IsExistsSprite(Text bundleName, Text spriteName) const {
    const SpriteAtlasItem* item = Find(bundleName);
    if (!item || item->loadState != LoadState::Loaded) return false;
    const auto sprite = item->sprites.find(spriteName);
    return sprite != item->sprites.end() && sprite->second && sprite->second->texture;
}

bool SpriteAtlasPools::IsExistsAtlas(Text bundleName) const {
    const SpriteAtlasItem* item = Find(bundleName);
    return item && item->atlas;
}

bool SpriteAtlasPools::IsLoadSpriteFail(Text bundleName, Text spriteName) const {
    const SpriteAtlasItem* item = Find(bundleName);
    return item && (item->errorSprite.contains(spriteName) || pools.IsLoadAssetFail(bundleName, imageAtlasName));
}

void SpriteAtlasPools::OnUnloadAsset(Text bundleName, Text assetName, Object&) {
    SpriteAtlasItem* item = Find(bundleName);
    if (!item) return;
    if (item->refCount != 0)
        Log::Error("[SpriteAtlasPools] OnUnloadAsset BigBug!!! {0} {1} {2}，引于不为0", bundleName, assetName, item->refCount);
    // Destroy the textures now. A new request for the atlas in this frame must not get textures that are destroyed at its end.
    for (const Ref<Texture>& texture : item->atlasTextures) DestroyNow(texture);
    for (const auto& [name, sprite] : item->sprites) waitDestroySprites.push_back(sprite);
    Count(*item, -static_cast<int>(item->atlasTextures.size()), -item->textureMemSize);
    spriteAtlasDic.erase(bundleName);
}

void SpriteAtlasPools::TryAddXinshou0AliasAtlasImageAttach(ImageAttach& imageAttach, Text bundleName) {
    if (xinshuo0AliasAtalsReloadState == Xinshuo0AliasImageAttachReloadState::Reload ||
        bundleName != WebGLAliasAtlas::aliasAtlasAbName_Xinshou0)
        return;
    xinshuo0AliasAtalsReloadState = Xinshuo0AliasImageAttachReloadState::WaitReload;
    aliasXinshou0AtlasImageAttachs.emplace(imageAttach.GetId(), &imageAttach);
}

void SpriteAtlasPools::TryRemoveXinshou0AliasAtlasImageAttach(const ImageAttach& imageAttach) {
    aliasXinshou0AtlasImageAttachs.erase(imageAttach.GetId());
}

/// Called only once per game.
void SpriteAtlasPools::ReloadXinshuo0AliasAtalsImageAttach() {
    xinshuo0AliasAtalsReloadState = Xinshuo0AliasImageAttachReloadState::Reload;
    isNeedCheckAliasAtlasWarm = false;
    for (const auto& [id, attach] : std::exchange(aliasXinshou0AtlasImageAttachs, {}))
        if (attach) Guarded("ReloadAliasAtlas", [&attach = attach] { attach->ReloadAliasAtlas(); });
    isNeedCheckAliasAtlasWarm = true;
}

}    // namespace client
