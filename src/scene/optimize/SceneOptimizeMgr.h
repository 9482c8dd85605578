#pragma once

#include "core/Client.h"
#include "engine/base/Callback.h"
#include "engine/object/Transform.h"

namespace client {

class SceneOptimize;

/// Gives scripts access to the `SceneOptimize` of the current scene. Games that run from asset bundles have none, as their maps
/// come from `RSceneEngine`.
class SceneOptimizeMgr {
public:
    static void Describe();

    static inline bool isEnableGPuInstancing = true;    // used by tools only

    /// Null if the current scene has none.
    static SceneOptimize* GetSceneOptimizer();
    // Without a scene optimizer these do nothing, except that the callback is called and the scene is unloaded.
    static void SetCenterPoint(Transform* centerPoint);
    static void SetCullDistanceFactor(float factor);
    static void DestorySceneData();
    /// Nothing has to be loaded here, so the callback gets true at once.
    static void StartLoadEngineMeshs(const std::string& engineSceneBundleName, const Callback<void(bool)>& loadAssetComplete);
    static void UnloadSceneAsync(const std::string& sceneName);

    static void OnPipelineMonitorRenderBegin();

private:
    static inline Ref<SceneOptimize> sceneOptimize;
};

}    // namespace client
