#pragma once

#include "engine/base/Clock.h"
#include "engine/object/FrameCalls.h"
#include "engine/object/Object.h"

namespace engine {

/// Runs frames without drawing: makes all frame calls of the components, in their usual order.
inline void RunFrames(int count = 1) {
    for (; count > 0; --count) {
        Clock::BeginFrame();
        FrameCalls::RunFrame();
        FrameCalls::RunRoutines();
        FrameCalls::RunAnimation();
        FrameCalls::RunLateFrame();
        FinishDestroys();
    }
}

}    // namespace engine
