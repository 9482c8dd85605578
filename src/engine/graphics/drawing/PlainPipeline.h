#pragma once

#include "engine/graphics/drawing/RenderContext.h"
#include "engine/graphics/drawing/RenderPipeline.h"

namespace engine {

/// Draws each camera's scene under one sun: opaque objects, the sky, then what is transparent, canvases too. It works
/// without any settings, and shows in few lines how a pipeline uses its context.
class PlainPipeline final : public RenderPipeline {
public:
    void Render(RenderContext& context, std::span<Camera* const> cameras) override;

private:
    void DrawCamera(RenderContext& context, Camera& camera);

    CullingResults results;
};

}    // namespace engine
