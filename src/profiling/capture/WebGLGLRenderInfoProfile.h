#pragma once

#include <functional>
#include <string>

#include "profiling/WebGLBaseProfile.h"

namespace client {

/// Records the statistics that a host page sends about its graphics.
class WebGLGLRenderInfoProfile final : public WebGLBaseProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLGLRenderInfoProfile;

    /// What a host page does: start its statistics, and stop them.
    void SetProfileGLRenderInfoAction(const std::function<void()>& /*openProfileAction*/,
                                      const std::function<void()>& /*stopProfileAction*/) {}
    void RecordInfo(const std::string& /*statistics*/) {}
};

}    // namespace client
