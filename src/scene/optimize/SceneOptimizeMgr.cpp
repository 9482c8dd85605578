#include "scene/optimize/SceneOptimizeMgr.h"

#include "core/host/SystemInfos.h"
#include "engine/object/Describe.h"
#include "engine/object/Scene.h"
#include "scene/optimize/SceneOptimize.h"

namespace client {

void SceneOptimizeMgr::Describe() {
    Description<SceneOptimizeMgr>("SceneOptimizeMgr")
        .StaticOnly()
        .Static("SetCenterPoint", &SceneOptimizeMgr::SetCenterPoint)
        .Static("SetCullDistanceFactor", &SceneOptimizeMgr::SetCullDistanceFactor)
        .Static("UnloadSceneAsync", &SceneOptimizeMgr::UnloadSceneAsync)
        .Static("DestorySceneData", &SceneOptimizeMgr::DestorySceneData)
        .Static("StartLoadEngineMeshs", &SceneOptimizeMgr::StartLoadEngineMeshs);
}

SceneOptimize* SceneOptimizeMgr::GetSceneOptimizer() {
    if (SystemInfos::s_isAssetBundle) return nullptr;
    if (!sceneOptimize)
        if (SceneObject* models = Scene::Find("Main/Models")) sceneOptimize = models->GetComponentInParents<SceneOptimize>(true);
    return sceneOptimize.Get();
}

void SceneOptimizeMgr::SetCenterPoint(Transform* centerPoint) {
    if (SceneOptimize* scene = GetSceneOptimizer()) scene->SetCenterPoint(centerPoint);
}

void SceneOptimizeMgr::SetCullDistanceFactor(float factor) {
    if (SceneOptimize* scene = GetSceneOptimizer()) scene->SetCullingDistanceFactor(factor);
}

void SceneOptimizeMgr::DestorySceneData() {
    if (SceneOptimize* scene = GetSceneOptimizer()) scene->DestroySceneData();
}

void SceneOptimizeMgr::StartLoadEngineMeshs(const std::string& engineSceneBundleName,
                                            const Callback<void(bool)>& loadAssetComplete) {
    if (!GetSceneOptimizer())
        Log::Error("[SceneOptimizeMgr] StartLoadEngineMeshs Fail, 未找到SceneOptimize  {0}", engineSceneBundleName);
    loadAssetComplete(true);
}

void SceneOptimizeMgr::UnloadSceneAsync(const std::string& sceneName) { Scene::UnloadAfterFrame(sceneName); }

void SceneOptimizeMgr::OnPipelineMonitorRenderBegin() {
    if (SceneOptimize* scene = GetSceneOptimizer()) scene->OnPipelineMonitorRenderBegin();
}

}    // namespace client
