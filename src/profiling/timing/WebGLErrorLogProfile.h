#pragma once

#include <string>

#include "profiling/WebGLBaseProfile.h"

namespace client {

/// Collects the errors.
class WebGLErrorLogProfile final : public WebGLBaseProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLErrorLogProfile;

    void ConsoleErrorLog(const std::string& /*error*/) {}
};

}    // namespace client
