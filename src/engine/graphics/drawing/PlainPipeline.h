#pragma once

#include "engine/graphics/drawing/RenderContext.h"
#include "engine/graphics/drawing/RenderPipeline.h"

namespace engine {

/// Draws each camera's scene with the sun as its only light: opaque objects, the sky, then transparent objects and canvases. It
/// needs no settings, and is a short example of how a pipeline uses its context.
class PlainPipeline final : public RenderPipeline {
public:
    void Render(RenderContext& context, std::span<Camera* const> cameras) override;

private:
    void DrawCamera(RenderContext& context, Camera& camera);

    CullingResults results;
};

}    // namespace engine
