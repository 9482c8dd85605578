#pragma once

#include <vector>

#include "render/features/IFeature.h"
#include "render/pipeline/PipelineContext.h"

namespace client {

/// Draws what the camera sees once more, as far as it lies on some layers, with the sky. Heirs change what is drawn, or
/// into what. The owner adds it to `Features`.
class RenderObjects : public IFeature {
public:
    RenderObjects();

    void Execute(PassEvent, PipelineContext& pipelineContext) override { Render(pipelineContext); }
    void Execute(ProcessStep, PipelineContext&) override {}
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::None; }
    std::string_view GetFeatureType() const override { return "SrpEngine.Feature.RenderObjects"; }

    virtual void Render(PipelineContext& pipelineContext);
    virtual void DrawSkybox(PipelineContext& pipelineContext);
    virtual void DrawOpaque(PipelineContext& pipelineContext);
    virtual void DrawTransparent(PipelineContext& pipelineContext);

    /// The sky that replaces those of the cameras, for any camera; without one the camera's own, where it clears to that.
    static void DrawAnySky(PipelineContext& pipelineContext);

protected:
    LayerMask cullingMask{0};
    std::vector<PassTag> passTagList;
};

}    // namespace client
