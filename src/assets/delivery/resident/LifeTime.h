#pragma once

#include <array>

#include "core/Client.h"
#include "engine/base/Clock.h"

namespace client {

/// How long something stays that nobody uses any more: the longer, the more often it was used.
class LifeTime {
public:
    using Seconds = std::array<float, 4>;    // for each level

    /// Uses count once in five seconds: the fifth, tenth and twentieth raise the level.
    void OnUse(const Seconds& seconds) {
        constexpr float pause = 5;
        constexpr int usesForNextLevel[] = {5, 10, 20};
        const float now = Clock::RealTime();
        if (unusedSince > 0 && GetRest(seconds) <= 0) uses = 0;    // long forgotten
        unusedSince = 0;
        if (now - lastCountedUse < pause) return;
        lastCountedUse = now;
        ++uses;
        if (level < 3 && uses >= usesForNextLevel[level]) ++level;
    }
    void OnUnused() { unusedSince = Clock::RealTime(); }

    /// In seconds.
    float GetUnusedTime() const { return Clock::RealTime() - unusedSince; }
    /// The part of its time that is left: 1 at first, 0 and less when it is over.
    float GetRest(const Seconds& seconds) const { return 1 - GetUnusedTime() / seconds[static_cast<std::size_t>(level)]; }
    int GetLevel() const { return level; }

private:
    int level = 0;
    int uses = 0;
    float lastCountedUse = 0;
    float unusedSince = 0;    // 0 while it is in use
};

}    // namespace client
