#pragma once

#include <functional>
#include <string>
#include <vector>

/// Work that runs in a separate process, so that a crash does not end the test program. It calls `Note` before each step, so that a
/// failure can tell which step it was.
using Note = std::function<void(const std::string&)>;
using IsolatedWork = std::function<void(const Note&)>;

/// Runs each piece of work in a separate process, several at a time. Returns a text for each failure, with its last note and the
/// report of the sanitizer.
///     for (const std::string& failure : RunInProcesses(works)) ADD_FAILURE() << failure;
/// Work also fails when it uses more than `longestStep` seconds of processor time without a new note, or more than 2 GB of memory.
/// It runs in an empty temporary folder and without a network.
std::vector<std::string> RunInProcesses(const std::vector<IsolatedWork>& works, int longestStep = 20);
