#pragma once

#include "core/Client.h"
#include "engine/graphics/components/Renderer.h"

namespace client {

/// Hides renderers for several independent reasons. A renderer is drawn only while no reason to hide it is set.
///     RendererVisibles::SetForceRenderingOff(renderer, true, RendererVisibles::RenderingReason::Material);
/// Call `UnRegister` before a renderer is destroyed.
class RendererVisibles {
public:
    enum class RenderingReason {
        None,
        Culling,
        Anim,            // an actor has no animation yet
        Material,        // the material is not loaded yet
        Mesh,            // the mesh is not loaded yet
        MeshParticle,    // the mesh particle does not play
        PowerTesting,    // see `Renderers`
        Split,           // the parts of an actor are not attached yet
        Max,
    };

    static void SetForceRenderingOff(Renderer* renderer, bool isForceRendererOff, RenderingReason reason);
    static bool IsSetForceReneringOff(const Renderer& renderer, RenderingReason reason);
    /// Removes the entry without changing whether the renderer is drawn.
    static void UnRegister(Renderer* renderer);
    static void OnGameStop();
};

}    // namespace client
