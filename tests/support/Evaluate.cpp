/*
 * Wraps the body in a global Lua function, which each call replaces, and returns the text of Lua
 * errors.
 */
#include "support/Evaluate.h"

std::string Evaluate(engine::lua::State& state, const std::string& body) {
    try {
        // The extra parentheses cut the results to one value, so a body without `return` gives
        // "nil".
        state.Run("function Evaluated() return tostring(((function() " + body + " end)())) end", "test");
        return state.GetFunction("Evaluated").Call<std::string>();
    } catch (const engine::lua::LuaException& exception) {
        return exception.what();
    }
}
