#pragma once

#include <string>

#include "profiling/WebGLBaseProfile.h"

namespace client {

/// Records the statistics that a host page sends about its graphics.
class WebGLGLRenderInfoProfile final : public WebGLBaseProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLGLRenderInfoProfile;

    void RecordInfo(const std::string& /*statistics*/) {}
};

}    // namespace client
