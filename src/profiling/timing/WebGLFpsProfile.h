#pragma once

#include "profiling/WebGLBaseProfile.h"

namespace client {

enum class FPSModuleType { Lua };

/// Records the frame rate, and what each module takes of the frame.
class WebGLFpsProfile final : public WebGLBaseProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLFpsProfile;

    void BeginModuleCall(FPSModuleType /*module*/) {}
    void EndModuleCall(FPSModuleType /*module*/) {}
};

}    // namespace client
