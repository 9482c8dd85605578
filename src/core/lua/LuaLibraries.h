#pragma once

#include "core/Client.h"
#include "engine/lua/State.h"

namespace client {

/// The libraries that the game's scripts find open or can require, besides the standard ones.
struct LuaLibraries {
    static void Open(lua::State& state);
};

}    // namespace client
