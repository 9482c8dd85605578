#pragma once

#include "core/Client.h"
#include "engine/graphics/components/Renderer.h"

namespace client {

/// Knows what kind of thing each renderer belongs to, so that a tool can hide all of one kind and see what they cost.
class Renderers {
public:
    enum class RendererTag { Actor, Effect, Scene };

    /// One that is known already keeps its first kind.
    static void Add(Renderer* renderer, RendererTag tag);
    static void Remove(Renderer* renderer);
    /// Also those that are added later.
    static void SetForceRenderingOffInPowerTesting(RendererTag tag, bool isForceRendererOff);
    static void OnGameStop();
};

}    // namespace client
