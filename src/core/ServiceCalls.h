#pragma once

#include <functional>
#include <string_view>

#include "core/Client.h"

namespace client {

/// Runs one call of the root's lists. Logs an exception, so that the calls after it still run.
void RunService(const char* line, const std::function<void()>& call);

/// Logs a warning if the work since `start` took more than a quarter of a second. `start` is a time of `Clock::Seconds`.
void LogIfSlow(std::string_view work, double start);

/// Gets the text of each call before it runs, so that tests can check the order. May be null.
extern std::function<void(const char*)> serviceListener;

}    // namespace client

/// `CALL(WebGLMemory::Update());`
#define CALL(call) ::client::RunService(#call, [&] { call; })
