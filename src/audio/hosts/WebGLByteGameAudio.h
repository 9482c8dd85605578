#pragma once

#include "core/Client.h"

namespace client {

/// Sounds of the second mini-game host.
class WebGLByteGameAudio {
public:
    static void Initialize() {}
    static void Update() {}
    static void OnGameStop() {}
};

}    // namespace client
