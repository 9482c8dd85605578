#pragma once

#include "profiling/WebGLBaseProfile.h"

namespace client {

class SRPEffect;

/// Follows the effects.
class WebGLEffectProfile final : public WebGLBaseProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLEffectProfile;

    void OnEffectEnable(SRPEffect& /*effect*/) {}
    void OnEffectDisable(SRPEffect& /*effect*/) {}
    void OnEffectDestroy(SRPEffect& /*effect*/) {}
};

}    // namespace client
