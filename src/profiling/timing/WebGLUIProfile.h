#pragma once

#include "profiling/WebGLBaseProfile.h"

namespace client {

/// Times how long the screens are open.
class WebGLUIProfile final : public WebGLBaseProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLUIProfile;
};

}    // namespace client
