#pragma once

#include "core/Client.h"

namespace client {

/// How often something came, and how long it stayed each time.
struct Stays {
    int loadCount = 0;
    float totalExistTime = 0;    // seconds of those that are over
    float timeStamp = -1;        // when the present one began; -1 while it is away

    bool IsActive() const { return timeStamp >= 0; }
    void Begin(float now) {
        ++loadCount;
        timeStamp = now;
    }
    void End(float now) {
        if (IsActive()) totalExistTime += now - timeStamp;
        timeStamp = -1;
    }
    float GetAverage(float now) const {
        return (IsActive() ? totalExistTime + (now - timeStamp) : totalExistTime) / static_cast<float>(loadCount);
    }
};

}    // namespace client
