#pragma once

#include <algorithm>

#include "core/Client.h"
#include "engine/base/Clock.h"
#include "engine/web/Web.h"

namespace client {

/// The attempts of one download. Begin the next one when `IsDue`, with the time limits `Timeout` and `StallTimeout`.
class Attempts {
public:
    /// Without pauses, if there is another server to turn to when all attempts have failed.
    explicit Attempts(bool mayPause = true) : mayPause(mayPause) {}

    /// After a network failure, the next attempt waits: 0.25 s, then twice as long each time, up to 4 s. Any other failure was an
    /// answer of the server, so the next attempt is due at once.
    void Fail(WebResult result) {
        constexpr float longestPause = 4;
        ++failed;
        hadAnswer = result != WebResult::NetworkFailure;
        isOnlyMissing &= result == WebResult::ServerFailure;
        if (result != WebResult::NetworkFailure || !mayPause) return;
        dueTime = Clock::RealTime() + pause;
        pause = std::min(2 * pause, longestPause);
    }
    bool IsDue() const { return Clock::RealTime() >= dueTime; }
    /// Grows with each attempt. Since each begins at the first byte, a slow line could otherwise never deliver a large file.
    int Timeout(int ofFirst) const { return ofFirst * (failed + 1); }
    /// Seconds without data after which the attempt has failed. Also grows, as a busy server may need more for its first byte. But a
    /// server that never answers must not hold up the switch to the other one for minutes.
    int StallTimeout() const {
        constexpr int longest = 24;
        return mayPause ? std::min(Timeout(shortestStall), longest) : shortestStall;
    }
    static constexpr int shortestStall = 8;
    int CountFailed() const { return failed; }
    /// Whether the next attempt looks up the address again, as each of several servers may have its own. After a network failure,
    /// that would only cost time.
    bool ForgetsAddress() const { return hadAnswer && (mayPause || RisksNewAddress()); }
    /// The same while there is another server to turn to. A new address may lead to a silent server, so only a file that was missing
    /// each time is worth more than one.
    bool RisksNewAddress() const { return failed == 1 || isOnlyMissing; }

    /// For packs without which no game runs: other files can't use up their new connections.
    bool isVital = false;

private:
    bool mayPause;
    int failed = 0;
    bool hadAnswer = false;
    bool isOnlyMissing = true;
    float pause = 0.25f;    // seconds
    float dueTime = 0;
};

}    // namespace client
