#pragma once

#include <string>

#include "profiling/WebGLBaseProfile.h"

namespace client {

/// Times how scenes load and run.
class WebGLSceneProfile final : public WebGLBaseProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLSceneProfile;

    void OnLoadSceneBegin(const std::string& /*sceneName*/) {}
    void OnLoadSceneEnd(const std::string& /*sceneName*/) {}
};

}    // namespace client
