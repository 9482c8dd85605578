#pragma once

#include <array>

#include "core/Client.h"
#include "engine/base/Clock.h"

namespace client {

/// Determines how long an unused object is kept. Objects that were used more often are kept longer.
class LifeTime {
public:
    using Seconds = std::array<float, 4>;    // for each level

    /// Counts a use, at most one in five seconds. The fifth, tenth and twentieth raise the level.
    void OnUse(const Seconds& seconds) {
        constexpr float pause = 5;
        constexpr int usesForNextLevel[] = {5, 10, 20};
        const float now = Clock::RealTime();
        if (unusedSince > 0 && GetRest(seconds) <= 0) uses = 0;    // expired, so start again
        unusedSince = 0;
        if (now - lastCountedUse < pause) return;
        lastCountedUse = now;
        ++uses;
        if (level < 3 && uses >= usesForNextLevel[level]) ++level;
    }
    void OnUnused() { unusedSince = Clock::RealTime(); }

    /// In seconds.
    float GetUnusedTime() const { return Clock::RealTime() - unusedSince; }
    /// The remaining part of its time: 1 at first, 0 or less when it has expired.
    float GetRest(const Seconds& seconds) const { return 1 - GetUnusedTime() / seconds[static_cast<std::size_t>(level)]; }
    int GetLevel() const { return level; }

private:
    int level = 0;
    int uses = 0;
    float lastCountedUse = 0;
    float unusedSince = 0;    // 0 while it is in use
};

}    // namespace client
