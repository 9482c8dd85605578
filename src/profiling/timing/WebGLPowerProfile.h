#pragma once

#include "profiling/WebGLBaseProfile.h"

namespace client {

/// Switches parts of the client off, to see what they cost.
class WebGLPowerProfile final : public WebGLBaseProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLPowerProfile;
};

}    // namespace client
