#include "assets/pools/images/UILods.h"

#include <algorithm>
#include <deque>
#include <map>
#include <set>
#include <unordered_map>

#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/download/WebGLUpdateUrl.h"
#include "assets/delivery/packs/WebGLLzmaBundles.h"
#include "assets/delivery/resident/WebGLBundleCache.h"
#include "assets/delivery/resident/WebGLMemory.h"
#include "assets/delivery/tables/StringPool.h"
#include "assets/pools/SceneObjects.h"
#include "assets/pools/images/RawImageAttach.h"
#include "core/host/SystemInfos.h"
#include "engine/base/Text.h"
#include "engine/object/SceneObject.h"
#include "ui/binding/UIDataAttach.h"

namespace client {

// Everything that lives as long as one run of the game. A new field placed here is reset together
// with the others.
struct UILods::Run {
    enum class LoadState { None, Loading, Loaded };
    // Request callbacks keep a pointer to an item, so items must stay at their address. The
    // `std::map` that holds them guarantees this as long as no item is erased.
    struct TemplateItem {
        std::vector<std::int32_t> packageStrIdList;
        LoadState loadState = LoadState::None;
        int missingCount = 0;    // packs still being loaded
    };
    struct SpriteAtlasItem {
        Ref<SpriteAtlas> spriteAtlas;
        std::unordered_map<std::string, Ref<Sprite>> spriteDic;    // null for missing sprites
        Ref<Texture> atlasTexture;                                 // set with the first sprite
    };
    struct LoadABAssetsItem {
        std::string abName;
        std::deque<std::string> waitLoadQueue;
    };

    // Returns null for an unlisted template and also while the feature is off, so callers need no
    // check of `isUse` of their own.
    TemplateItem* FindTemplate(const std::string& bundleName, const std::string& assetName) {
        const auto found = isUse ? templates.find({bundleName, assetName}) : templates.end();
        return found == templates.end() ? nullptr : &found->second;
    }
    void Count(const Texture& texture);
    bool LoadAsset(AssetBundle& bundle, const std::string& abName, const std::string& assetName);
    void UnloadFile(const std::string& abName);
    void LoadAllAssets(const std::string& lzmaName);
    void QueueAllAssets(const std::string& lzmaName);
    int UpdateLoadAbAssets();

    bool isUse = false;
    int totalTextureCount = 0;
    std::int32_t totalTextureSize = 0, maxMemSizeLimit = 0;
    std::map<std::pair<std::string, std::string>, TemplateItem> templates;    // by bundle and asset
    // The key is the asset name without the bundle, so a texture is found whichever pack bundle
    // brought it.
    std::unordered_map<std::string, Ref<Texture>> textureDic;
    std::unordered_map<std::string, SpriteAtlasItem> spriteAtlasDic;    // by the bundle of the full atlas
    std::set<std::string> loadedPackage;                                // requested by a template, loaded or failed
    std::deque<LoadABAssetsItem> waitLoadAbAssetsQueue;
    // Names of large or small textures that the debug report has already looked at.
    std::set<std::string> collectWarmedNameSet;
    std::vector<std::string> excludeCollectRawimagePrefixList;
    std::set<std::string> excludeAbSet, excludeTemplateAbSet;
    bool isStartSteal = false;
    // Only `Loading` holds back the next background pack; `None` and `Loaded` both let it start.
    LoadState stealLoadState = LoadState::None;
    std::deque<std::string> waitStealLodLzma;
};
UILods::Run UILods::run;
// These references are bound to members of `run`. They stay valid because `run` is only ever
// assigned to, which changes its contents but not its address.
const int& UILods::totalTextureCount = run.totalTextureCount;
const std::int32_t& UILods::totalTextureSize = run.totalTextureSize;

// Clears the state first, so without a setting `isUse` stays false and each lookup finds nothing.
// Names are resolved from their ids here, so the string pool must be filled before this call.
void UILods::Initialize(const Ref<UILodsSetting>& setting) {
    run = {};
    if (!setting) return;
    constexpr std::size_t usualPackageCount = 4;
    // The order must match the numeric values of `MemoryCapacity`, which is used as the index.
    const int limits[] = {setting->bigMemSizeLimit, setting->normalMemSizeLimit, setting->lowMemSizeLimit};
    run.isUse = setting->isUse;
    // Converts MiB to bytes: 20 becomes 20971520. The upper bound of 2047 gives 2146435072, the
    // largest whole number of MiB that fits into an `int32`; 2048 would overflow.
    run.maxMemSizeLimit = std::clamp(limits[static_cast<std::size_t>(WebGLMemory::memoryCapacity)], 0, 2047) << 20;
    run.waitStealLodLzma.assign(setting->stealLoadPackage.begin(), setting->stealLoadPackage.end());
    run.excludeCollectRawimagePrefixList = setting->excludeCollectRawimagePrefixList;
    run.excludeAbSet.insert(setting->excludeAbList.begin(), setting->excludeAbList.end());
    run.excludeTemplateAbSet.insert(setting->excludeTemplateAbList.begin(), setting->excludeTemplateAbList.end());
    for (const UILodsSetting::TemplateItem& item : setting->templates) {
        const std::string assetName = StringPool::GetString(item.assetNameStrId);
        const std::vector<std::int32_t>& packages = item.packageStrIdList;
        // If a template is listed twice, the first entry stays and the later one is ignored.
        run.templates.try_emplace({StringPool::GetString(item.abNameStrId), assetName}, Run::TemplateItem{packages});
        // From here on there is only a warning in debug mode, given from the fifth pack on. The
        // template is loaded in the same way regardless.
        if (!SystemInfos::GetIsDebugMode() || packages.size() <= usualPackageCount) continue;
        Log::Error("[UILods] {0}依赖了过多LOD包,  {1}个", assetName, packages.size());
        for (const std::int32_t package : packages)
            Log::Error("[UILods] {0}依赖LOD包{1}", assetName, StringPool::GetString(package));
    }
}

// Empties `run` before destroying anything, so that a lookup made in the meantime can't return an
// image that is being destroyed.
void UILods::OnGameStop() {
    const Run old = std::exchange(run, {});
    for (const auto& [name, texture] : old.textureDic) Destroy(texture);
    for (const auto& [name, item] : old.spriteAtlasDic) {
        Destroy(item.atlasTexture);
        Destroy(item.spriteAtlas);
    }
}

// Templates.

bool UILods::IsNeedLoadTemplateLod(const std::string& bundleName, const std::string& assetName) {
    // The limit is compared before loading, so the packs of the last admitted template may carry
    // the total beyond it. A limit of 0 turns off loading for templates, because 0 < 0 is false.
    return run.totalTextureSize < run.maxMemSizeLimit && run.FindTemplate(bundleName, assetName);
}

// Starts the packs of a template once. Later calls find a state other than `None` and do nothing,
// whatever their priority.
void UILods::TryLoadTemplateLod(const std::string& bundleName, const std::string& assetName, LoadPriority loadPriority) {
    Run::TemplateItem* item = IsNeedLoadTemplateLod(bundleName, assetName) ? run.FindTemplate(bundleName, assetName) : nullptr;
    if (!item || item->loadState != Run::LoadState::None) return;
    // The names are collected before the first request, so that the count is complete when an
    // answer arrives. With three packs of which one was requested earlier, two names are left and
    // `missingCount` starts at 2.
    std::vector<std::string> missing;
    for (const std::int32_t id : item->packageStrIdList)
        if (const std::string name = StringPool::GetString(id); run.loadedPackage.insert(name).second) missing.push_back(name);
    // With nothing left to request there will be no answer to change the state, so it has to
    // become `Loaded` here.
    item->loadState = missing.empty() ? Run::LoadState::Loaded : Run::LoadState::Loading;
    item->missingCount = static_cast<int>(missing.size());
    for (const std::string& name : missing)
        RequestPack(name, loadPriority != LoadPriority::Steal, [item] {
            // A failed download is answered too, so a template doesn't wait forever for a pack
            // that can't be fetched; it then opens without those images.
            if (--item->missingCount == 0) item->loadState = Run::LoadState::Loaded;
        });
}

bool UILods::IsTemplateLodLoadComplete(const std::string& bundleName, const std::string& assetName) {
    const Run::TemplateItem* item = run.FindTemplate(bundleName, assetName);
    return item && item->loadState == Run::LoadState::Loaded;
}

/// Tries only once, because a screen should rather open without small images than late. `onAnswer` may refer to `run`: requests
/// are cancelled before the game stops, and scripts can't start new ones while it stops.
void UILods::RequestPack(const std::string& lzmaName, bool isSync, std::function<void()> onAnswer) {
    if (!WebGLLoadUtility::IsInitialized()) return;
    constexpr int tryCount = 1, timeout = 15;
    const std::string md5 = WebGLLzmaBundles::GetLzmaMd5(lzmaName), file = lzmaName + "_" + md5;
    // Captures by value, because the answer comes after the local variables are gone. The buffer
    // is released here only on failure; otherwise it is handed on to `WebGLLzmaBundles`.
    const auto onDone = [=](bool isGood, const SharedBufferRef& buffer) {
        if (!isGood) {
            WebGLSharedBuffers::Release(buffer, WebGLSharedBuffers::DestroyType::Delay);
        } else if (!isSync) {
            // The assets are queued in the callback, since the bundles can be looked up only after
            // they have been unpacked.
            WebGLLzmaBundles::AsyncReadLzmaAndLoadAB(lzmaName, md5, buffer, file, [lzmaName] { run.QueueAllAssets(lzmaName); });
        } else {
            // Unpacks and loads within this call, so the images are already in the dictionaries
            // when `onAnswer` reports the pack.
            WebGLLzmaBundles::ReadLzmaAndLoadAB(lzmaName, md5, buffer, file);
            run.LoadAllAssets(lzmaName);
        }
        // For a background pack this doesn't wait for the queue: its answer means that the
        // download is over, not that the images can be shown.
        onAnswer();
    };
    WebGLLoadUtility::RequestGetLzma(WebGLUpdateUrl::GetUpdateUrl() + "/" + WebGLUpdateUrl::EscapeName(file), onDone, tryCount,
                                     timeout, false);
}

// Assets of the packs.

void UILods::Run::Count(const Texture& texture) {
    // The same size goes into the statistics of the small images and into the overall graphics
    // memory. Call this once per texture, or both totals grow too large.
    const std::int32_t size = WebGLMemory::CalcTextureSize(texture);
    ++totalTextureCount;
    totalTextureSize += size;
    WebGLMemory::graphicMem += size;
}

// Tries the asset as a texture first and as an atlas second. Assets that are neither are passed
// over.
bool UILods::Run::LoadAsset(AssetBundle& bundle, const std::string& abName, const std::string& assetName) {
    // The textures of an atlas are separate assets, but are counted with the atlas.
    if (assetName.find(".atlas.page") != std::string::npos) return false;
    // The first texture with a name wins. Returning here also keeps it from being counted twice.
    if (textureDic.contains(assetName)) return true;
    if (const Ref<Texture> texture = bundle.Load<Texture>(assetName)) {
        textureDic[assetName] = texture;
        Count(*texture);
        return true;
    }
    // Atlases are stored under the bundle name of the full version, since that is what
    // `TryGetLodSprite` is asked for: "uis/lods/icons/a_atlas" is stored as "uis/icons/a_atlas".
    // Hence one atlas per bundle is kept.
    const std::string fullName = Replace(abName, "uis/lods/", "uis/");
    if (spriteAtlasDic.contains(fullName)) return true;
    const Ref<SpriteAtlas> atlas = bundle.Load<SpriteAtlas>(assetName);
    if (atlas) spriteAtlasDic[fullName].spriteAtlas = atlas;
    return static_cast<bool>(atlas);
}

/// Call it when all assets of a bundle are loaded. A background download may have put the bundle into the cache, or still hold
/// it. Such a bundle stays, because its last holder would unload it together with the assets.
void UILods::Run::UnloadFile(const std::string& abName) {
    // Unloading is tried only for a bundle that came from a pack. If it didn't, or the attempt
    // fails, `GetAssetBundle` is called for the hold it takes on the bundle, and its result is not
    // needed.
    if (!WebGLLzmaBundles::IsLoadedFromLzma(abName) || !WebGLBundleCache::TryAssetBundleUnloadFalse(abName))
        WebGLBundleCache::GetAssetBundle(abName);
}

// Loads all assets of a pack in one go, for a screen that is waiting. `QueueAllAssets` does the
// same work spread over frames.
void UILods::Run::LoadAllAssets(const std::string& lzmaName) {
    const std::vector<std::string>* names = WebGLLzmaBundles::GetAllABName(lzmaName);
    if (!names) return;
    for (const std::string& name : *names) {
        const Ref<AssetBundle> bundle = WebGLBundleCache::PeekAssetBundle(name);
        if (!bundle) continue;
        for (const std::string& asset : bundle->GetAssetNames()) LoadAsset(*bundle, name, asset);
        UnloadFile(name);
    }
}

// Only records names; the bundles are looked up again at each step, as they may be gone by then.
// Bundles without assets are left out.
void UILods::Run::QueueAllAssets(const std::string& lzmaName) {
    const std::vector<std::string>* names = WebGLLzmaBundles::GetAllABName(lzmaName);
    if (!names) return;
    for (const std::string& name : *names) {
        const Ref<AssetBundle> bundle = WebGLBundleCache::PeekAssetBundle(name);
        const std::vector<std::string> assets = bundle ? bundle->GetAssetNames() : std::vector<std::string>();
        if (!assets.empty()) waitLoadAbAssetsQueue.push_back({name, {assets.begin(), assets.end()}});
    }
}

void UILods::Update() {
    constexpr int budget = 20;
    // A load costs 5, so a budget of 20 allows four loads per call. Entries whose bundle is gone
    // cost 1. As the rest is checked before a step, the last load may overshoot: after 19 cheap
    // steps, the rest of 1 still allows a load.
    for (int rest = budget; rest > 0 && !run.waitLoadAbAssetsQueue.empty();) rest -= run.UpdateLoadAbAssets();
    if (!run.isStartSteal || run.stealLoadState == Run::LoadState::Loading || run.waitStealLodLzma.empty()) return;
    const std::string name = run.waitStealLodLzma.front();
    // The name is removed before the request, so a background pack that fails is not tried again.
    run.waitStealLodLzma.pop_front();
    // Set before the request, so that it can't overwrite the state set by an answer.
    run.stealLoadState = Run::LoadState::Loading;
    RequestPack(name, false, [] { run.stealLoadState = Run::LoadState::Loaded; });
}

/// Returns the cost of this step.
int UILods::Run::UpdateLoadAbAssets() {
    constexpr int costOfLoading = 5, costOfLooking = 1;
    // This reference points into the queue and must not be used after `pop_front` below.
    LoadABAssetsItem& item = waitLoadAbAssetsQueue.front();
    const Ref<AssetBundle> bundle = WebGLBundleCache::PeekAssetBundle(item.abName);
    if (bundle && !item.waitLoadQueue.empty()) {
        LoadAsset(*bundle, item.abName, item.waitLoadQueue.front());
        item.waitLoadQueue.pop_front();
        // The entry stays at the front until its last asset is loaded. The bundle is needed until
        // then, so `UnloadFile` comes only after that.
        if (!item.waitLoadQueue.empty()) return costOfLoading;
        UnloadFile(item.abName);
    }
    // Reached after the last asset, or when the bundle has disappeared; in the second case the
    // remaining names are dropped with the entry.
    waitLoadAbAssetsQueue.pop_front();
    return bundle ? costOfLoading : costOfLooking;
}

void UILods::StartSteal() { run.isStartSteal = true; }

// Pictures.

Ref<Sprite> UILods::TryGetLodSprite(const std::string& bundleName, const std::string& assetName) {
    const auto found = run.isUse ? run.spriteAtlasDic.find(bundleName) : run.spriteAtlasDic.end();
    if (found == run.spriteAtlasDic.end()) return nullptr;
    Run::SpriteAtlasItem& item = found->second;
    // Inserts null for a new name before asking the atlas. A sprite that the atlas lacks is thus
    // remembered as null and not searched for again.
    const auto [sprite, isNew] = item.spriteDic.try_emplace(assetName);
    if (!isNew || !item.spriteAtlas) return sprite->second;
    sprite->second = item.spriteAtlas->GetSprite(assetName);
    // The texture of an atlas becomes known only through a sprite, so it is counted with the first
    // sprite that has one. Later sprites of this atlas don't add to the totals.
    if (!item.atlasTexture && sprite->second && sprite->second->texture) {
        item.atlasTexture = sprite->second->texture;
        run.Count(*item.atlasTexture);
    }
    return sprite->second;
}

Ref<Texture> UILods::TryGetLodTexture(const std::string& assetName) {
    const auto found = run.isUse ? run.textureDic.find(assetName) : run.textureDic.end();
    return found == run.textureDic.end() ? nullptr : found->second;
}

void UILods::OnCollectLoadTexture(const RawImageAttach& attach, const std::string& bundleName, const std::string& assetName,
                                  const Texture& texture) {
    // Equals 1024 x 512. A picture of exactly this size is reported, while 1023 x 512 = 523776 is
    // not.
    constexpr std::int64_t largePicture = 524288;    // pixels
    if (!run.isUse || !SystemInfos::s_isAssetBundle || !SystemInfos::GetIsDebugMode() || run.textureDic.contains(assetName))
        return;
    // The name is noted before the other checks, so each texture is judged once, by its first use,
    // even if that use is excluded below.
    if (!run.collectWarmedNameSet.insert(assetName).second) return;
    // Multiplies in 64 bits, so that the product of two `int` sizes can't overflow.
    if (std::int64_t{texture.GetWidth()} * texture.GetHeight() < largePicture) return;
    // The nearest `UIDataAttach` at or above the image leads to the template it belongs to.
    // Without a known template there is nothing to name in the report.
    auto* data = attach.owner.GetComponentInParents<UIDataAttach>();
    std::string templateBundle, templateName;
    if (!data || !SceneObjects::TryGetGoAbAssetName(&data->owner, templateBundle, templateName)) return;
    const auto& prefixes = run.excludeCollectRawimagePrefixList;
    if (run.excludeAbSet.contains(bundleName) || run.excludeTemplateAbSet.contains(templateBundle) ||
        std::any_of(prefixes.begin(), prefixes.end(), [&](const std::string& prefix) { return bundleName.starts_with(prefix); }))
        return;
    Log::Error("[UILod] 动态加载的LodRawimage漏收集:{0} {1} {2}", templateBundle, templateName, bundleName);
}

}    // namespace client
