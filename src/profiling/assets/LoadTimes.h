#pragma once

#include "core/Client.h"

namespace client {

/// How often an asset was loaded, and how long it stayed loaded each time.
struct LoadTimes {
    int loadCount = 0;
    float totalExistTime = 0;    // seconds, without the current stay
    float timeStamp = -1;        // when the current stay began; -1 while the asset is not loaded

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
