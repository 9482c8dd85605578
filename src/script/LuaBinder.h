#pragma once

#include "core/Client.h"

namespace engine::lua {
class State;
}

namespace client {

/// Registers everything that scripts find by name: modules, classes, enumerations and functions that make callbacks.
/// `ScriptModules` lists the names; the members of a class are in its description.
class LuaBinder {
public:
    /// Call it once for each new state, before its first script.
    static void Bind(lua::State& state);
};

}    // namespace client
