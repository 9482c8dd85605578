#include "scene/light/RSceneSkybox.h"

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

void RSceneSkybox::OnFail(const PooledAsset& asset) {
    WebGLLogs::LogError(WebGLLogType::Error_One, Format("[RSceneSkybox] 重要！ 天空盒资源异常，转场景失败 {0} ,{1}, {2}",
                                                        sceneName, asset.abName, asset.assetName));
}

}    // namespace client
