/*
 * Reads the system clock once and splits that instant into calendar fields, so that the
 * milliseconds belong to the same moment as the seconds.
 */
#include "engine/base/LocalTime.h"

#include <chrono>
#include <ctime>

namespace engine {

LocalTime LocalTime::Now() {
    const auto now = std::chrono::system_clock::now();
    const std::time_t seconds = std::chrono::system_clock::to_time_t(now);
    std::tm local{};
    localtime_r(&seconds, &local);
    const auto milliseconds = std::chrono::duration_cast<std::chrono::milliseconds>(now.time_since_epoch()).count();
    // `tm` counts years from 1900 and months from 0: 124 and 0 become 2024 and 1.
    return {local.tm_year + 1900,
            local.tm_mon + 1,
            local.tm_mday,
            local.tm_hour,
            local.tm_min,
            local.tm_sec,
            static_cast<int>(milliseconds % 1000)};
}

}    // namespace engine
