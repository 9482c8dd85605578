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
    /// Called once a frame for the screen, even without any camera, and once for each texture that cameras draw into.
    virtual void Render(RenderContext& context, std::span<Camera* const> cameras) = 0;
    /// Called when the pipeline is no longer the active one. It draws nothing afterwards.
    virtual void Dispose() {}
};

/// The settings that a pipeline is created from. One asset is active. Its pipeline is created at the next frame, and disposed
/// as soon as another asset, or none, becomes active. Without an active asset, the plain pipeline draws.
class RenderPipelineAsset : public Object {
public:
    static void Describe();
    virtual std::unique_ptr<RenderPipeline> CreatePipeline() = 0;

    static const Ref<RenderPipelineAsset>& GetActive();
    static void SetActive(const Ref<RenderPipelineAsset>& asset);
};

}    // namespace engine
