#pragma once

#include <functional>
#include <string_view>

#include "core/Client.h"

namespace client {

/// Runs one line of the root's lists. What fails is logged, and the lines behind it still run.
void RunService(const char* line, const std::function<void()>& call);

/// Says in the log what has held up the frame, when that was more than a quarter of a second. `start` is a time of `Clock::Seconds`.
void LogIfSlow(std::string_view work, double start);

/// Hears the text of each line before it runs, for those who check the order. Null: nobody.
extern std::function<void(const char*)> serviceListener;

}    // namespace client

/// `CALL(WebGLMemory::Update());`
#define CALL(call) ::client::RunService(#call, [&] { call; })
