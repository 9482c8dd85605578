#include "assets/delivery/ahead/WebGLStealLoad.h"

#include "assets/delivery/ahead/WebGLPreLoad.h"
#include "assets/delivery/ahead/WebGLStealDownload.h"
#include "assets/delivery/tables/StringPool.h"
#include "assets/delivery/tables/WebGLAssetBundleManifest.h"
#include "core/host/SystemInfos.h"
#include "engine/animation/AnimationClip.h"
#include "engine/base/Clock.h"
#include "engine/graphics/resources/Mesh.h"
#include "engine/ui/graphics/Sprite.h"

namespace client {

/// State that ends with the game.
struct WebGLStealLoad::Run {
    StealLists<LoadAssetItem> assetLists;
    LoadState steaLoadState = LoadState::None;
    float nextLoadTime = 0;
};

/// State that outlives a restart.
struct WebGLStealLoad::Lasting {
    bool useStealLoadProfSexXinshou0 = false;
    bool useStealLoadMonsterXinshou0 = false;
    bool useStealLoadUIXinshou0 = false;
};

WebGLStealLoad::Run WebGLStealLoad::run;
WebGLStealLoad::Lasting WebGLStealLoad::lasting;
bool& WebGLStealLoad::useStealLoadProfSexXinshou0 = lasting.useStealLoadProfSexXinshou0;
bool& WebGLStealLoad::useStealLoadMonsterXinshou0 = lasting.useStealLoadMonsterXinshou0;
bool& WebGLStealLoad::useStealLoadUIXinshou0 = lasting.useStealLoadUIXinshou0;

bool WebGLStealLoad::ReadDataInBuffer(std::string_view section, int settingId) {
    return run.assetLists.Read(section, settingId, 16, [](ByteReader& reader) {
        LoadAssetItem item{};
        item.abNameStrId = reader.Read<std::int32_t>();
        item.assetNameStrId = reader.Read<std::int32_t>();
        item.level = reader.Read<std::int16_t>();
        item.assetType = static_cast<AssetType>(reader.Read<std::int16_t>());
        item.prof = reader.Read<std::int16_t>();
        item.sex = reader.Read<std::int16_t>();
        return item;
    });
}

void WebGLStealLoad::SetUseSttingId(int settingId) { run.assetLists.Use(settingId); }
std::int32_t WebGLStealLoad::GetStealLoadIndex() { return run.assetLists.next; }
std::int32_t WebGLStealLoad::GetTargetLoadIndex() { return run.assetLists.last; }

const TypeInfo* WebGLStealLoad::GetAssetType(AssetType type) {
    switch (type) {
        case AssetType::Texture:
            return &TypeOf<Texture>();
        case AssetType::Mesh:
            return &TypeOf<Mesh>();
        case AssetType::SceneObject:
            return &TypeOf<SceneObject>();
        case AssetType::AnimClip:
            return &TypeOf<AnimationClip>();
        case AssetType::SpriteAtlas:
            return &TypeOf<SpriteAtlas>();
        default:
            return nullptr;
    }
}

void WebGLStealLoad::StartSteal() {
    if (SystemInfos::s_isAssetBundle) run.steaLoadState = LoadState::WaitProfSex;
}

void WebGLStealLoad::Update() {
    const bool isRoleKnown = WebGLGameEngineEvent::roleProf >= 0 && WebGLGameEngineEvent::roleSex >= 0;
    if (run.steaLoadState == LoadState::WaitProfSex && isRoleKnown) {
        LoadAtOnce();
        run.steaLoadState = !SystemInfos::s_isIosWeb && run.assetLists.Start() ? LoadState::WaitLoad : LoadState::None;
    }
    if (run.steaLoadState == LoadState::WaitLoad) UpdateStealLoad();
}

// ---- The first levels --------------------------------------------------------------------------------------------

void WebGLStealLoad::LoadAtOnce() {
    const int level = WebGLGameEngineEvent::roleLevel;
    if (level > xinshou0Level) return;
    if (lasting.useStealLoadProfSexXinshou0)
        for (const LoadAssetItem& item : std::vector(run.assetLists.GetItems())) {
            const TypeInfo* type = GetAssetType(item.assetType);
            if (type && item.level <= level && item.prof == WebGLGameEngineEvent::roleProf &&
                item.sex == WebGLGameEngineEvent::roleSex)
                WebGLPreLoad::LoadAsset(StringPool::GetString(item.abNameStrId), StringPool::GetString(item.assetNameStrId),
                                        *type, {}, LoadPriority::High, 120, true);
        }
    if (lasting.useStealLoadMonsterXinshou0) LoadForAll("actors/monster", 1, LoadPriority::Steal, 60, false);
    if (lasting.useStealLoadUIXinshou0) LoadForAll("uis/", 3, LoadPriority::Steal, 300, true);
}

void WebGLStealLoad::LoadForAll(std::string_view bundlePrefix, int maxLevel, LoadPriority loadPriority, int keepTime,
                                bool withAttaches) {
    for (const LoadAssetItem& item : std::vector(run.assetLists.GetItems())) {
        const TypeInfo* type = GetAssetType(item.assetType);
        const std::string bundle = StringPool::GetString(item.abNameStrId);
        if (type && item.level <= maxLevel && item.prof < 0 && item.sex < 0 && bundle.starts_with(bundlePrefix))
            WebGLPreLoad::LoadAsset(bundle, StringPool::GetString(item.assetNameStrId), *type, {}, loadPriority, keepTime,
                                    withAttaches);
    }
}

// ---- Level by level ----------------------------------------------------------------------------------------------

bool WebGLStealLoad::IsWanted(const LoadAssetItem& item) {
    const auto fits = [](int wanted, int actual) { return wanted < 0 || wanted == actual; };
    const bool isForRole = WebGLGameEngineEvent::roleLevel <= xinshou0Level ||
                           (fits(item.prof, WebGLGameEngineEvent::roleProf) && fits(item.sex, WebGLGameEngineEvent::roleSex));
    WebGLAssetBundleManifest::DownloadInfo info;
    return isForRole && GetAssetType(item.assetType) &&
           WebGLAssetBundleManifest::TryGetInfo(StringPool::GetString(item.abNameStrId), info);
}

void WebGLStealLoad::UpdateStealLoad() {
    if (Clock::RealTime() < run.nextLoadTime) return;
    while (run.assetLists.HasNext()) {
        const LoadAssetItem item = run.assetLists.TakeNext();
        if (!IsWanted(item)) continue;
        if (WebGLStealDownload::IsInWaitStealDownload(item.abNameStrId)) {
            --run.assetLists.next;    // try again after its bundle's download has started
            return;
        }
        run.steaLoadState = LoadState::Loading;
        const std::string bundle = StringPool::GetString(item.abNameStrId);
        const bool withAttaches = item.assetType == AssetType::SceneObject && bundle.starts_with("cg/");
        WebGLPreLoad::LoadAsset(bundle, StringPool::GetString(item.assetNameStrId), *GetAssetType(item.assetType), OnLoadComplete,
                                LoadPriority::Steal, StealKeepTime(), withAttaches);
        return;
    }
}

void WebGLStealLoad::OnLoadComplete() {
    constexpr float pause = 0.03f;
    run.nextLoadTime = Clock::RealTime() + pause;
    run.steaLoadState = run.assetLists.IsAtEnd() ? LoadState::Loaded : LoadState::WaitLoad;
    if (run.steaLoadState == LoadState::Loaded) run.assetLists.DropItems();
}

void WebGLStealLoad::OnRoleLevelChange() {
    if (run.steaLoadState == LoadState::WaitLoad || run.steaLoadState == LoadState::Loading) run.assetLists.UpdateWindow();
}

void WebGLStealLoad::Clear() { run = {}; }

}    // namespace client
