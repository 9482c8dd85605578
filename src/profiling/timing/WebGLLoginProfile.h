#pragma once

#include "profiling/WebGLBaseProfile.h"

namespace client {

/// Starts and ends the record of the login.
class WebGLLoginProfile final : public WebGLBaseProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLLoginProfile;
};

}    // namespace client
