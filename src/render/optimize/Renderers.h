#pragma once

#include "core/Client.h"
#include "engine/graphics/components/Renderer.h"

namespace client {

/// Knows whether each renderer belongs to an actor, an effect or the scene, so that a tool can hide all of one kind and measure
/// their cost.
class Renderers {
public:
    enum class RendererTag { Actor, Effect, Scene };

    /// A renderer that was already added keeps its first tag.
    static void Add(Renderer* renderer, RendererTag tag);
    static void Remove(Renderer* renderer);
    /// Also applies to renderers that are added later.
    static void SetForceRenderingOffInPowerTesting(RendererTag tag, bool isForceRendererOff);
    static void OnGameStop();
};

}    // namespace client
