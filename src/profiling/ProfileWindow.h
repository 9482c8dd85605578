#pragma once

#include "core/Client.h"
#include "engine/object/SceneObject.h"

namespace engine::lua {
class State;
}

namespace client {

/// The window with which the profiles are started and stopped. It opens in profile mode only.
class ProfileWindow {
public:
    Ref<SceneObject> root;    // its view

    void Open() {}
    void StartGame(lua::State* /*luaState*/) {}
    void Update() {}
    void OnGameStop() {}
};

}    // namespace client
