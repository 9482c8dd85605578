#pragma once

#include <vector>

#include "engine/object/Component.h"

namespace engine {

/// Calls the components of the scene in every frame: by the order number of their class, then by age. `engine/app` calls these
/// functions in the order in which they are listed. Components that are added during a pass wait for the next one.
class FrameCalls {
public:
    static void RunFrame();    // `OnStart`, then `OnFrame`
    static void RunRoutines();
    static void RunAnimation();
    static void RunLateFrame();     // `OnStart` of components that were added since, then `OnLateFrame`
    static void RunEndOfFrame();    // routines that wait for the end of the frame

    static void SendFocus(bool hasFocus);
    static void SendPause(bool isPaused);
    static bool IsPaused();    // for components that were created after the last `SendPause`
    static void SendQuit();

private:
    friend class Component;
    static void Add(Component& component);
    static void AddRoutines(Component& component);    // when its first routine has started
    static void Remove(Component& component);
    static void RunStarts();
};

}    // namespace engine
