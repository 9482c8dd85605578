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
    explicit Attempts(bool mayPause = true, int newConnections = 7) : mayPause(mayPause), newConnections(newConnections) {}

    /// After a network failure, the next attempt waits: 0.25 s, then twice as long each time, up to 4 s. Any other failure was an
    /// answer of the server, so the next attempt is due at once.
    void Fail(WebResult result) {
        constexpr float longestPause = 4;
        ++failed;
        const bool isWrongAnswer = result != WebResult::NetworkFailure && result != WebResult::ServerFailure;
        needsNewAddress = isWrongAnswer && newConnections-- > 0;
        needsNewConnection = result == WebResult::NetworkFailure || needsNewAddress;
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
    /// An open connection may lead to the login page of a hotel's network, even after the player has logged in there, or to the
    /// one of several servers that has a wrong file. But missing files must not cost a connection each, nor wrong ones a connection
    /// for each of their many attempts: only the first wrong answers need one.
    bool NeedsNewConnection() const { return needsNewConnection; }
    /// These servers may have an address each. After a network failure, another look-up would only cost time.
    bool NeedsNewAddress() const { return needsNewAddress; }

private:
    bool mayPause;
    int failed = 0;
    int newConnections;    // left for wrong answers
    bool needsNewConnection = false, needsNewAddress = false;
    float pause = 0.25f;    // seconds
    float dueTime = 0;
};

}    // namespace client
