#pragma once

#include "core/Client.h"
#include "engine/graphics/components/Renderer.h"

namespace client {

/// Hides renderers for several reasons at once: one is drawn while nobody has a reason left.
///     RendererVisibles::SetForceRenderingOff(renderer, true, RendererVisibles::RenderingReason::Material);
/// Whoever hides renderers calls `UnRegister` before they go.
class RendererVisibles {
public:
    enum class RenderingReason {
        None,
        Culling,
        Anim,            // an actor can't move yet
        Material,        // not there yet
        Mesh,            // likewise
        MeshParticle,    // does not play
        PowerTesting,    // see `Renderers`
        Split,           // the parts of an actor are not bound yet
        Max,
    };

    static void SetForceRenderingOff(Renderer* renderer, bool isForceRendererOff, RenderingReason reason);
    static bool IsSetForceReneringOff(const Renderer& renderer, RenderingReason reason);
    /// Forgets the reasons; the renderer stays as it is.
    static void UnRegister(Renderer* renderer);
    static void OnGameStop();
};

}    // namespace client
