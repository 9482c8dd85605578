#pragma once

#include "profiling/WebGLBaseProfile.h"

namespace client {

class SRPEffect;

/// Follows the particle systems of the effects.
class WebGLParticleSystemProfile final : public WebGLBaseProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLParticleSystemProfile;

    void OnEffectEnable(SRPEffect& /*effect*/) {}
    void OnEffectDisable(SRPEffect& /*effect*/) {}
    void OnEffectDestroy(SRPEffect& /*effect*/) {}
};

}    // namespace client
