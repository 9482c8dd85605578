#pragma once

#include <string>

#include "core/Client.h"
#include "engine/base/Callback.h"

namespace client {

/// Streams the maps.
class RSceneEngine {
public:
    static void Initialize() {}
    static void Update() {}
    static void OnGameStop() {}

    using GetSceneNameDelegate = Callback<std::string(int sceneId), struct GetSceneNameTag>;
    /// The scripts know the names of scenes.
    static inline GetSceneNameDelegate getSceneNameAction;

    /// Whether the server's order to change to a scene has to wait for the scene's files. Then `setStopActoin(true)` was
    /// called, and `setStopActoin(false)` follows when they are there.
    static bool TryStopMsgForLoadScene(int /*msgId*/, int /*sceneId*/, const Callback<void(bool)>& /*setStopActoin*/) {
        return false;
    }
};

}    // namespace client
