#pragma once

#include <cstdint>

#include "core/Client.h"
#include "engine/base/Callback.h"

namespace client {

/// Asks a host page to collect its garbage after large allocations of graphics buffers. Other hosts report no allocations.
class WebGLJSGC {
public:
    static void Initialize(const Callback<void()>& startAction, const Callback<void(int)>& triggerGCAction);
    static void OnRecordGLBufferData(int size) { allocateMem += size; }
    static void Update();
    static void OnEnterGameScene();

private:
    static inline Callback<void()> startAction;
    static inline Callback<void(int)> triggerGCAction;
    static inline std::int64_t allocateMem = 0;    // bytes since the last collection
    static inline float lastGCTime = 0;
};

}    // namespace client
