#pragma once

#include <string>

#include "core/Client.h"
#include "engine/lua/State.h"

namespace client {

/// Switches that the scripts set, and the one question that the scene engine asks them.
class LuaCall {
public:
    static void Describe();
    /// At every start of the scripts.
    static void Initialize(lua::State& state);

    /// Empty when the scripts have no answer.
    static std::string C2LuaGetSceneName(int sceneId);

    /// Passes of the root's loading loop a frame while a full-screen view is open; 0 and less stop it.
    static inline int updateLoopInHighPriority = 2;

private:
    static inline lua::Function c2LuaGetSceneName;
};

}    // namespace client
