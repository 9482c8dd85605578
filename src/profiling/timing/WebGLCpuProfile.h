#pragma once

#include "profiling/WebGLBaseProfile.h"

namespace client {

/// Times named stretches of the frame; they may lie inside each other.
class WebGLCpuProfile final : public WebGLBaseProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLCpuProfile;

    void Begin(const char* /*name*/) {}
    void End() {}
};

}    // namespace client
