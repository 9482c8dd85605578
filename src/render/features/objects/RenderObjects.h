#pragma once

#include <vector>

#include "render/features/IFeature.h"
#include "render/pipeline/PipelineContext.h"

namespace client {

/// Draws the camera's objects on some layers again, and the sky. Derived classes change what is drawn, or into which target. The
/// owner adds it to `Features`.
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

    /// Draws the override sky if one is set, whatever the camera clears. Otherwise draws the camera's own sky if the camera
    /// clears with it.
    static void DrawAnySky(PipelineContext& pipelineContext);

protected:
    LayerMask cullingMask{0};
    std::vector<PassTag> passTagList;
};

}    // namespace client
