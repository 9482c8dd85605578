#pragma once

#include "core/Client.h"
#include "engine/lua/State.h"

namespace client {

/// Marks that scripts set around code to be timed by a profiler. They do nothing here.
struct LuaSampleMarks {
    static void Describe();
};

/// Registers the classes that a new script state needs before anything else.
struct LuaReRegister {
    static void Register(lua::State& state);
};

}    // namespace client
