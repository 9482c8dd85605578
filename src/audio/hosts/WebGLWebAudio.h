#pragma once

#include "core/Client.h"

namespace client {

/// Sounds by path, from the content server.
class WebGLWebAudio {
public:
    template <class Setting>
    static void SetAudioSetting(const Setting& /*setting*/) {}
    static void Initialize() {}
    static void Update() {}
    static void OnGameStop() {}
};

}    // namespace client
