#pragma once

#include <string>

#include "engine/lua/State.h"

/// Runs the text as the body of a Lua function. Returns its result as text, or the error message.
///     EXPECT_EQ(Evaluate(state, "return 1 + 2"), "3");
std::string Evaluate(engine::lua::State& state, const std::string& body);
