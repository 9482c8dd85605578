#pragma once

#include "engine/base/Clock.h"
#include "engine/object/FrameCalls.h"
#include "engine/object/Object.h"

namespace engine {

/// Frames of the scene without a picture: all that its components hear, in the order of time.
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
