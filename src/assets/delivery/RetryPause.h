#pragma once

#include <algorithm>

#include "core/Client.h"
#include "engine/base/Clock.h"
#include "engine/base/Random.h"

namespace client {

/// The pause before something that is still needed is requested again after a failure: about a second at first, then twice as
/// long each time, up to a minute. So all that an outage has stopped comes back soon, and a file that stays damaged costs the
/// server little.
///     if (hasFailed && !pause.IsRunning()) { Request(); ... }
///     void OnFailed() { pause.Start(); }
///     void OnArrived() { pause = {}; }    // the next one begins with a second again
class RetryPause {
public:
    /// Returns the length of the pause in seconds.
    float Start() {
        constexpr float shortest = 1, longest = 60;
        length = std::clamp(length * 2, shortest, longest);
        // A little chance, or all clients would come back at the same moment after an outage of the server.
        const float seconds = length * Random::Between(0.8f, 1);
        end = Clock::RealTime() + seconds;
        return seconds;
    }
    bool IsRunning() const { return Clock::RealTime() < end; }
    /// Whether something has failed before, so that there is nothing new to log.
    bool IsRepeated() const { return length > 0; }

private:
    float length = 0;
    float end = 0;
};

}    // namespace client
