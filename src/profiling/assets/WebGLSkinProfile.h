#pragma once

#include "profiling/WebGLBaseProfile.h"

namespace client {

class IActorRender;
class SRPEffect;

/// Follows the skinned renderers of effects and actors.
class WebGLSkinProfile final : public WebGLBaseProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLSkinProfile;

    void OnEffectEnable(SRPEffect& /*effect*/) {}
    void OnEffectDisable(SRPEffect& /*effect*/) {}
    void OnEffectDestroy(SRPEffect& /*effect*/) {}
    void OnActorRenderEnable(IActorRender& /*actor*/) {}
    void OnActorRenderDisable(IActorRender& /*actor*/) {}
    void OnActorRenderDestroy(IActorRender& /*actor*/) {}
};

}    // namespace client
