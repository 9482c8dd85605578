#include "scene/parts/RSceneLightmap.h"

#include "assets/pools/typed/TypedPools.h"
#include "engine/base/Log.h"
#include "engine/graphics/RenderSettings.h"

namespace client {

void RSceneLightmap::Initialize(const Ref<RSceneData>& newSceneData) {
    sceneName = newSceneData->sceneName;
    if (newSceneData->lightmapGuidStrIds.size() > 1) Log::Error("[SceneLightmap] 通知道美术处理成了一张光照贴图");
    for (const std::int32_t guid : newSceneData->lightmapGuidStrIds) Add(loadAssetList, guid, TexturePools::Instance().pools);
    for (const std::int32_t guid : newSceneData->lightmapGuidStrIdsLod)
        Add(loadLodAssetList, guid, TexturePools::Instance().pools);
}

void RSceneLightmap::LoadLightmaps(bool isUseLodPass, const CompleteCallback& complete) {
    constexpr const char* mapWithoutLightmaps = "v9_ts_xuanjue02_main";
    if (isUseLodPass && loadLodAssetList.empty()) {
        const bool isMeant = sceneName == mapWithoutLightmaps;
        if (!isMeant) Log::Error("[SceneLightmap] 资源需要重新提取, 否则将影响渲染效果! {0}", sceneName);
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
    for (const SceneAsset& item : assets)
        lightmaps.emplace_back(As<CubeMap>(item.asset.Get()) ? nullptr : As<Texture>(item.asset.Get()));
}

}    // namespace client
