#include "core/ServiceCalls.h"

#include <cmath>

#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/base/MainThread.h"

namespace client {

std::function<void(const char*)> serviceListener;

void RunService(const char* line, const std::function<void()>& call) {
    if (serviceListener) serviceListener(line);
    const double start = Clock::Seconds();
    Guarded(line, call);
    LogIfSlow(line, start);
}

void LogIfSlow(std::string_view work, double start) {
    constexpr double tooLong = 0.25;
    const double seconds = Clock::Seconds() - start;
    if (seconds > tooLong) Log::Warning("{0} held up the frame for {1} ms", work, std::lround(seconds * 1000));
}

}    // namespace client
