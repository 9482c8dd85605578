#pragma once

#include <string>

#include "core/Client.h"
#include "engine/base/LocalTime.h"

namespace client {

/// The clock of the render engine's frames. Everything that asks within one frame gets the same answer. Before the first
/// frame it answers 0 and nothing. What does not depend on the render engine, like the delivery of content, reads
/// `Clock::RealTime`: don't compare times of the two.
class SRPTime {
public:
    /// Frames of the render engine since the program started; restarts of the game don't reset it.
    static int GetFrameCount() { return frameCount; }
    /// Seconds since the program started.
    static float GetFrameTime();
    static const LocalTime& GetFrameDateTimeNow();
    /// The stamp before logged lines: "【09:05:03.07-1】". Milliseconds below 100 have two digits; the last number is
    /// the frame count without its 999s.
    static const std::string& GetLogerTimeStr();

private:
    friend class SRPEngine;
    static void Update() { ++frameCount; }
    static int frameCount;
};

std::string MakeLogTimeStamp(const LocalTime& time, int frameCount);

}    // namespace client
