#pragma once

#include "core/Client.h"

namespace client {

/// Sounds of the first mini-game host.
class WebGLWXAudio {
public:
    template <class Setting>
    static void SetAudioSetting(const Setting& /*setting*/) {}
    static void Initialize() {}
    static void Update() {}
    static void OnGameStop() {}
};

}    // namespace client
