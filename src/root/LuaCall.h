#pragma once

#include <string>

#include "core/Client.h"
#include "engine/lua/State.h"

namespace client {

/// Switches for the scripts, and the scene names that the scene engine gets from them.
class LuaCall {
public:
    static void Describe();
    /// Called at every start of the scripts.
    static void Initialize(const lua::Function& getSceneName);

    /// Empty when the scripts have no answer.
    static std::string C2LuaGetSceneName(int sceneId);

    /// How often the root's loading loop runs per frame while a full-screen view is open. 0 or less stops it.
    static inline int updateLoopInHighPriority = 2;

private:
    static inline lua::Function c2LuaGetSceneName;
};

}    // namespace client
