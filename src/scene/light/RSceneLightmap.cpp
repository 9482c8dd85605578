/*
 * Borrows the full and small lightmaps of a map, loads them in two passes through the base class,
 * and puts the result into the current render settings. Initialize fills both lists and must come
 * first. The full pass is refused unless the load state shows that a pass has succeeded.
 */
#include "scene/light/RSceneLightmap.h"

#include "assets/pools/typed/TypedPools.h"
#include "engine/base/Log.h"
#include "engine/graphics/RenderSettings.h"

namespace client {

void RSceneLightmap::Initialize(const Ref<RSceneData>& newSceneData) {
    sceneName = newSceneData->sceneName;
    AddLightmaps(newSceneData->lightmapGuidStrIds, newSceneData->lightmapGuidStrIdsLod);
}

void RSceneLightmap::AddLightmaps(const std::vector<std::int32_t>& guidStrIds, const std::vector<std::int32_t>& guidStrIdsLod) {
    if (guidStrIds.size() > 1) Log::Error("[SceneLightmap] 通知道美术处理成了一张光照贴图");
    // The index counts ids, not loans: if the first of two ids gives an empty loan, the second is
    // still stored with index 1.
    const auto add = [](Assets& assets, const std::vector<std::int32_t>& ids, LoadPriority priority) {
        for (std::size_t i = 0; i < ids.size(); ++i)
            Add(assets, TexturePools::Instance().Borrow(ids[i], priority), static_cast<int>(i));
    };
    add(loadAssetList, guidStrIds, fullPriority);
    add(loadLodAssetList, guidStrIdsLod, smallPriority);
}

void RSceneLightmap::LoadLightmaps(bool isUseLodPass, const CompleteCallback& complete) {
    constexpr const char* mapWithoutLightmaps = "v9_ts_xuanjue02_main";
    if (isUseLodPass && loadLodAssetList.empty()) {
        const bool isMeant = sceneName == mapWithoutLightmaps;
        if (!isMeant) Log::Error("[SceneLightmap] 资源需要重新提取, 否则将影响渲染效果! {0}", sceneName);
        // Counts as a success just for the one map that has no small lightmaps on purpose.
        return Skip(complete, isMeant);
    }
    if (!isUseLodPass && loadState != LoadState::LoadSucc)
        return Log::Error("[SceneLightmap] LoadLightmaps失败，清晰图必须在LOD加载完成后才能启动, {0}, {1}", sceneName,
                          static_cast<int>(loadState));
    Start(isUseLodPass, complete);
}

void RSceneLightmap::ApplyLightmaps(const Assets& assets) {
    std::vector<Ref<Texture>>& lightmaps = RenderSettings::Current().lightmaps;
    lightmaps.clear();
    for (const Asset& item : assets) {
        const Ref<Object> asset = item.loan.Get();
        // A cube map or an asset that is not loaded becomes a null entry instead of being left
        // out, so the following ones keep their places: if the second of three is missing, the
        // third is still at index 2.
        lightmaps.emplace_back(As<CubeMap>(asset.Get()) ? nullptr : As<Texture>(asset.Get()));
    }
}

}    // namespace client
