#pragma once

#include <string>

#include "profiling/WebGLBaseProfile.h"

namespace client {

/// Follows the memory. Ask `IsOpen` before you make a text for it.
class WebGLMemoryProfile final : public WebGLBaseProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLMemoryProfile;

    void AddMemoryLog(const std::string& /*text*/) {}
};

}    // namespace client
