#pragma once

#include "core/Client.h"
#include "engine/lua/State.h"

namespace client {

/// Marks that scripts set around what a profiler should time. No profiler listens here.
struct LuaSampleMarks {
    static void Describe();
};

/// What every new script state gets before anything else.
struct LuaReRegister {
    static void Register(lua::State& state);
};

}    // namespace client
