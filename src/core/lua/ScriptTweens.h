#pragma once

#include "core/Client.h"

namespace client {

/// Settings for the tweens that scripts create. Scripts may keep a reference to a tween that has ended: they see it as gone.
struct ScriptTweens {
    static void Describe();
    static void Initialize();
    static void DisableRecycle();
};

}    // namespace client
