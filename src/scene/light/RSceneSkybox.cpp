/*
 * Borrows the full texture of a map's sky for the second pass, and the small texture and the mesh
 * for the first, then passes what was loaded to the dome that draws it. The dome is initialized
 * before any loading, so its material is ready when the texture arrives.
 */
#include "scene/light/RSceneSkybox.h"

#include "assets/pools/typed/TypedPools.h"
#include "core/log/WebGLLogs.h"

namespace client {

void RSceneSkybox::Initialize(const Ref<RSceneData>& newSceneData) {
    sceneName = newSceneData->sceneName;
    backgroundDome.Initialize(newSceneData);
    TexturePools& textures = TexturePools::Instance();
    Add(loadAssetList, textures.Borrow(newSceneData->skyboxTextureGuidStrId, fullPriority));
    // A missing small texture is logged but does not stop the first pass, which can still load the
    // mesh.
    if (!Add(loadLodAssetList, textures.Borrow(newSceneData->skyboxTextureGuidStrIdLod, smallPriority)))
        Log::Error("[RSceneSkybox] Initialize，天空盒TextureLod纹理不存在，将导致转场景渲染效果不佳！{0}", sceneName);
    if (!Add(loadLodAssetList, MeshPools::Instance().Borrow(newSceneData->skyboxMeshGuidStrId, smallPriority)))
        Log::Error("[RSceneSkybox] Initialize，天空盒Mesh不存在，将导致转场景渲染效果不佳！{0}", sceneName);
}

void RSceneSkybox::Release() {
    LowFirstAssets::Release();
    backgroundDome.Release();
}

void RSceneSkybox::OnFail(const Asset& asset) {
    WebGLLogs::LogError(WebGLLogType::Error_One, Format("[RSceneSkybox] 重要！ 天空盒资源异常，转场景失败 {0} ,{1}, {2}",
                                                        sceneName, asset.loan.GetBundleName(), asset.loan.GetAssetName()));
}

}    // namespace client
