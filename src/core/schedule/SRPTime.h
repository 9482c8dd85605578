#pragma once

#include <string>

#include "core/Client.h"
#include "engine/base/LocalTime.h"

namespace client {

/// The clock of the render engine's frames. Its values stay the same within a frame, and are 0 or empty before the first one.
/// Code that does not depend on the render engine, such as the delivery of content, uses `Clock::RealTime`; don't compare times
/// of the two clocks.
class SRPTime {
public:
    /// Frames of the render engine since the program started; restarts of the game don't reset it.
    static int GetFrameCount() { return frameCount; }
    /// Seconds since the program started.
    static float GetFrameTime();
    static const LocalTime& GetFrameDateTimeNow();
    /// The stamp in front of log lines, such as "【09:05:03.07-1】". Milliseconds below 100 have two digits. The last number is the
    /// frame count modulo 999.
    static const std::string& GetLogerTimeStr();

private:
    friend class SRPEngine;
    static void Update() { ++frameCount; }
    static int frameCount;
};

std::string MakeLogTimeStamp(const LocalTime& time, int frameCount);

}    // namespace client
