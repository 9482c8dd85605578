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

/// Loads each whole map that the manifest knows, with its surroundings, and comes back to where it began. What is wrong with them
/// stands in the error log.
///
/// A scene that was itself loaded whole makes room for the maps, and is loaded again at the end. Any other one, such as a streamed
/// map, could not be had back as the scripts know it: it stays, and each map is added to it for a while.
class WebGLVerifySceneProfile {
public:
    WebGLVerifySceneProfile() = default;
    WebGLVerifySceneProfile(const WebGLVerifySceneProfile&) = delete;

    /// `completion` comes when all have been seen, not when it is stopped.
    void Start(const Ref<Text>& console, const Callback<void()>& completion);
    void Stop();
    void Update();
    /// It goes to a place in each map from which that can be seen.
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
    std::shared_ptr<const std::string> map;    // the bundle that is looked at: whoever comes later for another one is too late
    Ref<SceneObject> models;                   // in it
    std::vector<std::string> visitedAbNames;
    Ref<Transform> sceneFocusTransform;

    // Where it began.
    std::string orignalSceneAbName;    // empty: that scene stays
    Ref<Transform> orignalFocus;
    Vector3 orignalScenePos;
    Ref<VolumeProfile> orignalVolume;    // of the main camera
    std::vector<Ref<Texture>> orignalLightmaps;
    bool isGoingBack = false;
    Lifeline lifeline;
};

}    // namespace client
