#pragma once

#include "core/Client.h"

namespace client {

/// Levels of detail of all actors.
class WebGLActors {
public:
    static void Initialize() {}
    static void Update() {}
    static void OnGameStop() {}
};

}    // namespace client
