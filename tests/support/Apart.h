#pragma once

#include <functional>
#include <string>
#include <vector>

/// Work for a process of its own, so that a crash costs only that. It notes what it is about to do.
using Note = std::function<void(const std::string&)>;
using ApartWork = std::function<void(const Note&)>;

/// Does each in a process of its own, as many at a time as there are cores. Returns how some failed, each with its last note and
/// what a sanitizer said.
///     for (const std::string& failure : RunAllApart(works)) ADD_FAILURE() << failure;
/// One fails too when it computes for `longestStep` seconds without a new note, or holds more than 2 GB. Time in which others
/// have the processor does not count. It has a folder of its own and no network.
std::vector<std::string> RunAllApart(const std::vector<ApartWork>& works, int longestStep = 20);
