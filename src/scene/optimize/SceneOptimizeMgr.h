#pragma once

#include "core/Client.h"
#include "engine/base/Callback.h"
#include "engine/object/Transform.h"

namespace client {

class SceneOptimize;

/// How scripts reach the `SceneOptimize` of the current scene. Games that run from bundles have their maps from `RSceneEngine`:
/// for them there is none.
class SceneOptimizeMgr {
public:
    static void Describe();

    static inline bool isEnableGPuInstancing = true;    // for tools

    /// Null when there is none.
    static SceneOptimize* GetSceneOptimizer();
    // What does not need one is done all the same.
    static void SetCenterPoint(Transform* centerPoint);
    static void SetCullDistanceFactor(float factor);
    static void DestorySceneData();
    /// The scene has what it needs: the callback gets true at once.
    static void StartLoadEngineMeshs(const std::string& engineSceneBundleName, const Callback<void(bool)>& loadAssetComplete);
    static void UnloadSceneAsync(const std::string& sceneName);

    static void OnPipelineMonitorRenderBegin();

private:
    static inline Ref<SceneOptimize> sceneOptimize;
};

}    // namespace client
