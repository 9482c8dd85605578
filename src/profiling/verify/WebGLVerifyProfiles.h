#pragma once

#include "profiling/WebGLBaseProfile.h"

namespace engine {
class Transform;
}

namespace client {

/// Loads all content once, to see that it is sound.
class WebGLVerifyProfiles final : public WebGLBaseProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLVerifyProfiles;

    void SetSceneFocusTransform(Transform* /*focus*/) {}
};

}    // namespace client
