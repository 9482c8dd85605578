#pragma once

#include <memory>
#include <span>

#include "engine/object/Object.h"

namespace engine {

class Camera;
class RenderContext;

/// Draws the frame: all cameras in order, with the calls of the context.
class RenderPipeline {
public:
    virtual ~RenderPipeline() = default;
    /// Once a frame, also without any camera, and once for each camera that is drawn on its own.
    virtual void Render(RenderContext& context, std::span<Camera* const> cameras) = 0;
    /// It is no longer the active one; nothing is drawn with it after this.
    virtual void Dispose() {}
};

/// Settings that a pipeline is made from. There is one active asset; its pipeline is made at the next frame, and
/// disposed at once when another asset, or none, becomes active. Without any, the plain pipeline draws.
class RenderPipelineAsset : public Object {
public:
    static void Describe();
    virtual std::unique_ptr<RenderPipeline> CreatePipeline() = 0;

    static const Ref<RenderPipelineAsset>& GetActive();
    static void SetActive(const Ref<RenderPipelineAsset>& asset);
};

}    // namespace engine
