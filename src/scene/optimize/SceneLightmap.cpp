/*
 * Puts the lightmaps of a complete scene into existing places of the render settings, where the
 * base class would rebuild the whole list. Loading works between Initialize and OnDestroy, and
 * reports false at any other time.
 */
#include "scene/optimize/SceneLightmap.h"

#include "core/host/SystemInfos.h"
#include "engine/graphics/RenderSettings.h"

namespace client {

void SceneLightmap::Initialize(const std::vector<std::int32_t>& lightmapGuidStrIds,
                               const std::vector<std::int32_t>& lightmapGuidStrIdsLod) {
    // Without asset bundles nothing is borrowed and the flag stays false, so LoadLightmaps reports
    // false.
    if (!SystemInfos::s_isAssetBundle) return;
    isInitialized = true;
    AddLightmaps(lightmapGuidStrIds, lightmapGuidStrIdsLod);
}

void SceneLightmap::OnDestroy() {
    isInitialized = false;
    Release();
}

void SceneLightmap::LoadLightmaps(const std::string& engineSceneBundleName, bool isUseLodPass, const CompleteCallback& complete) {
    if (!isInitialized) return complete(false);
    // Set before the base class runs, which uses the name in its messages and to recognize the map
    // without lightmaps.
    sceneName = engineSceneBundleName;
    RSceneLightmap::LoadLightmaps(isUseLodPass, complete);
}

void SceneLightmap::Apply(const Assets& assets) {
    std::vector<Ref<Texture>>& lightmaps = RenderSettings::Current().lightmaps;
    // A null asset or a cube map leaves its place as it was, so a small lightmap stays if the full
    // one fails.
    for (const Asset& item : assets) {
        const Ref<Object> asset = item.loan.Get();
        // With one lightmap in the settings, index 1 is logged and skipped. A negative index
        // becomes a huge number in the cast and is caught as well.
        if (static_cast<std::size_t>(item.index) >= lightmaps.size())
            Log::Error("[SceneLightmap] ApplyLightmaps失败，请重新提取场景光照贴图数据, {0}", sceneName);
        else if (auto* texture = As<Texture>(asset.Get()); texture && !As<CubeMap>(texture))
            lightmaps[static_cast<std::size_t>(item.index)] = texture;
    }
}

}    // namespace client
