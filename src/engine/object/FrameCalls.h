#pragma once

#include <vector>

#include "engine/object/Component.h"

namespace engine {

/// Calls the components of the scene every frame: by the order number of their class, then by age. `engine/app` runs
/// these in the order of time. Components that come during a pass wait for the next one.
class FrameCalls {
public:
    static void RunFrame();    // starts, then frame calls
    static void RunRoutines();
    static void RunAnimation();
    static void RunLateFrame();     // starts of late comers, then late calls
    static void RunEndOfFrame();    // routines that wait for the picture

    static void SendFocus(bool hasFocus);
    static void SendPause(bool isPaused);
    static void SendQuit();

private:
    friend class Component;
    static void Add(Component& component);
    static void AddRoutines(Component& component);    // its first routine has started
    static void Remove(Component& component);
    static void RunStarts();
};

}    // namespace engine
