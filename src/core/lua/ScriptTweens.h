#pragma once

#include "core/Client.h"

namespace client {

/// How tweens that the scripts make behave. Those that have ended need no care: scripts find them gone.
struct ScriptTweens {
    static void Describe();
    static void Initialize();
    static void DisableRecycle();
};

}    // namespace client
