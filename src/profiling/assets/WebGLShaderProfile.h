#pragma once

#include "profiling/WebGLBaseProfile.h"

namespace client {

/// Lists the shaders.
class WebGLShaderProfile final : public WebGLBaseProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLShaderProfiles;
};

}    // namespace client
