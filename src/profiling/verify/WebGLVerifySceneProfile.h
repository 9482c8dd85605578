#pragma once

#include <deque>
#include <memory>
#include <string>
#include <vector>

#include "core/Client.h"
#include "engine/base/Callback.h"
#include "engine/base/Lifeline.h"
#include "engine/graphics/volumes/VolumeProfile.h"
#include "engine/ui/graphics/Text.h"

namespace client {

/// Loads each whole map of the manifest with its surroundings, and then returns to the original scene. Errors are written to
/// the error log.
///
/// If the original scene is such a map itself, it is unloaded first and loaded again at the end. Any other scene, such as a
/// streamed map, can't be restored to the state that the scripts expect. It stays loaded, and each map is added to it for a
/// while.
class WebGLVerifySceneProfile {
public:
    WebGLVerifySceneProfile() = default;
    WebGLVerifySceneProfile(const WebGLVerifySceneProfile&) = delete;

    /// `completion` is called after the last map, but not after `Stop`.
    void Start(const Ref<Text>& console, const Callback<void()>& completion);
    void Stop();
    void Update();
    /// This transform is moved to a place in each map from which the map is visible.
    void SetSceneFocusTransform(Transform* focus) { sceneFocusTransform = focus; }
    void ConsoleLog(const std::string& text) const;

private:
    enum class State { None, WaitLoadScene, SceneLoading, SceneLoadComplete, SceneEnvLoading, SceneEnvLoaded };

    void UpdateLoadScene();
    void UpdateLoadEnv();
    void OnEnvLoaded();
    void UpdateCloseScene();
    void LeaveAddedScene();
    void Complete();
    void GoBackToOrginalSceneName();
    bool IsAdding() const { return orignalSceneAbName.empty(); }

    Ref<Text> consoleText;
    Callback<void()> completeCallback;
    State state = State::None;
    int verifyMaxCount = 0, verifyCount = 0;
    float nextCloseSceneTime = 0;
    std::deque<std::string> waitLoadSceneQueue;    // bundles
    std::shared_ptr<const std::string> map;        // the bundle being checked; expires for late callbacks
    Ref<SceneObject> models;                       // "Main/Models" of the map
    std::vector<std::string> visitedAbNames;
    Ref<Transform> sceneFocusTransform;

    // The state before the check.
    std::string orignalSceneAbName;    // empty if the original scene stays loaded
    Ref<Transform> orignalFocus;
    Vector3 orignalScenePos;
    Ref<VolumeProfile> orignalVolume;    // of the main camera
    std::vector<Ref<Texture>> orignalLightmaps;
    bool isGoingBack = false;
    Lifeline lifeline;
};

}    // namespace client
