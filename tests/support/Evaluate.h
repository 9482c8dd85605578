#pragma once

#include <string>

#include "engine/lua/State.h"

/// Runs the body of a Lua function. Gives what it returns as text, or the text of its error.
///     EXPECT_EQ(Evaluate(state, "return 1 + 2"), "3");
std::string Evaluate(engine::lua::State& state, const std::string& body);
