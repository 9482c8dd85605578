/*
 * Loads a map's sky in two passes and hands the results to `backgroundDome`. `Initialize` sorts
 * the assets into two lists: the small picture and the mesh go into `loadLodAssetList`, the full
 * picture into `loadAssetList`. `LoadSkyboxAsset` has to run with `isUseLodPass` first, and only
 * after `LoadSucc` is the call for the full picture accepted.
 */
#include "scene/parts/RSceneSkybox.h"

#include "assets/pools/typed/TypedPools.h"
#include "core/log/WebGLLogs.h"

namespace client {

void RSceneSkybox::Initialize(const Ref<RSceneData>& newSceneData) {
    sceneName = newSceneData->sceneName;
    backgroundDome.Initialize(newSceneData);
    WebGLAssetPools &textures = TexturePools::Instance().pools, &meshes = MeshPools::Instance().pools;
    Add(loadAssetList, newSceneData->skyboxTextureGuidStrId, textures);
    if (!Add(loadLodAssetList, newSceneData->skyboxTextureGuidStrIdLod, textures))
        Log::Error("[RSceneSkybox] Initialize，天空盒TextureLod纹理不存在，将导致转场景渲染效果不佳！{0}", sceneName);
    if (!Add(loadLodAssetList, newSceneData->skyboxMeshGuidStrId, meshes))
        Log::Error("[RSceneSkybox] Initialize，天空盒Mesh不存在，将导致转场景渲染效果不佳！{0}", sceneName);
}

void RSceneSkybox::Release() {
    LowFirstAssets::Release();
    backgroundDome.Release();
}

void RSceneSkybox::LoadSkyboxAsset(bool isUseLodPass, const CompleteCallback& complete) {
    if (isUseLodPass && loadLodAssetList.empty()) {
        Log::Error("[SceneSkybox] 资源需要重新提取, 否则将影响渲染效果! {0}", sceneName);
        return Skip(complete, false);
    }
    // A refused call only logs; `complete` is not called for it.
    if (!isUseLodPass && loadState != LoadState::LoadSucc)
        return Log::Error("[SceneSkybox] LoadSkyboxAsset失败，清晰图必须在LOD加载完成后才能启动, {0}, {1}", sceneName,
                          static_cast<int>(loadState));
    if (!isUseLodPass) {
        // There is one mesh for both pictures: when it is late it still comes.
        for (SceneAsset& item : loadLodAssetList)
            if (item.assetPools == &MeshPools::Instance().pools && !item.asset)
                loadAssetList.push_back(std::exchange(item, SceneAsset()));
        // Nothing is left to load if the list has no full picture and the mesh is not late.
        // `complete` is not called then either.
        if (loadAssetList.empty()) return;
    }
    Start(isUseLodPass, complete);
}

void RSceneSkybox::ApplySkyboxAssets(const Assets& assets) {
    // Goes by the type of the loaded object, not by its list, so one loop serves both passes. A
    // `CubeMap` is a `Texture` too and has to be left out explicitly.
    for (const SceneAsset& item : assets) {
        if (auto* mesh = As<Mesh>(item.asset.Get()))
            backgroundDome.ChangeMesh(mesh);
        else if (auto* texture = As<Texture>(item.asset.Get()); texture && !As<CubeMap>(texture))
            backgroundDome.ChangeTexture(texture);
    }
}

void RSceneSkybox::OnFail(const SceneAsset& asset) {
    WebGLLogs::LogError(WebGLLogType::Error_One, Format("[RSceneSkybox] 重要！ 天空盒资源异常，转场景失败 {0} ,{1}, {2}",
                                                        sceneName, asset.abName, asset.assetName));
}

}    // namespace client
