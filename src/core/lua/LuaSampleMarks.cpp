/*
 * Gives scripts a class with two functions that accept a flag and ignore it, so script code with
 * such marks runs unchanged. Register adds the class to the given state.
 */
#include "core/lua/LuaSampleMarks.h"

#include "engine/lua/Modules.h"
#include "engine/object/Describe.h"

namespace client {

void LuaSampleMarks::Describe() {
    Description<LuaSampleMarks>("LuaSampleMarks")
        .Constructor([] { return LuaSampleMarks(); })
        .Static("AddProfileBeginSample", [](const lua::Reference& /*flag*/) {})
        .Static("AddProfileEndSample", [](const lua::Reference& /*flag*/) {});
}

void LuaReRegister::Register(lua::State& state) { lua::Modules(state).AddClass<LuaSampleMarks>(); }

}    // namespace client
