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
        // After a network failure, a new address may lead to the same silent server again.
        if (hadAnswer && riskEnd == 0) riskEnd = Clock::RealTime() + (failed == 1 ? 3 : 0);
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
    /// that would only cost time. As look-ups may be slow, this ends some seconds after the first answer. It ends earlier if the
    /// file has another server to turn to, because a new address may lead to a silent one.
    bool ForgetsAddress(bool hasOther) const { return hadAnswer && Clock::RealTime() < riskEnd + (hasOther ? 0 : 7); }
    bool ForgetsAddress() const { return ForgetsAddress(!mayPause); }

    bool mayPause;    // see the constructor
    /// For packs without which no game runs: other files can't use up their new connections.
    bool isVital = false;

private:
    int failed = 0;
    bool hadAnswer = false;
    float pause = 0.25f;    // seconds
    float dueTime = 0;
    float riskEnd = 0;    // of new look-ups if there is another server; 0 before the first answer
};

}    // namespace client
