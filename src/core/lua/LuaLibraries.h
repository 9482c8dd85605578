#pragma once

#include "core/Client.h"
#include "engine/lua/State.h"

namespace client {

/// Opens the libraries that the game's scripts use besides the standard ones.
struct LuaLibraries {
    static void Open(lua::State& state);
};

}    // namespace client
