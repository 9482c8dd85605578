#pragma once

#include <functional>
#include <string>

/// Runs something in a process of its own, so that a crash costs only that. It notes what it is about to do:
///     EXPECT_EQ(RunApart([](const Note& note) { note("first step"); Dare(); }), "");
/// Returns how it failed, with the last note and what a sanitizer said; empty when all went well.
using Note = std::function<void(const std::string&)>;
std::string RunApart(const std::function<void(const Note&)>& work, int longestSeconds = 20);
