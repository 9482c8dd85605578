#pragma once

#include "core/Client.h"

namespace engine::lua {
class State;
}

namespace client {

/// Lays out all that scripts find by name: modules, classes, enumerations and what makes callbacks. What a class offers
/// stands in its description; `ScriptModules` says where it is found.
class LuaBinder {
public:
    /// Once for each new state, before its first script.
    static void Bind(lua::State& state);
};

}    // namespace client
