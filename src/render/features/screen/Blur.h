#pragma once

#include "render/features/IFeature.h"
#include "render/targets/RenderTarget.h"

namespace client {

/// Blurs the camera's picture in place, or into a texture of the owner.
class Blur final : public IFeature {
public:
    float blurFactor = 3;    // distance of the kernel's samples, in 1/512 of the picture's height

    /// Empty: blur the picture in place.
    void SetOverrideDestRt(const TargetId& destRt) { overrideDestRt = destRt; }

    void Execute(PassEvent passEvent, PipelineContext& pipelineContext) override;
    void Execute(ProcessStep, PipelineContext&) override {}
    AttributeFlag GetAttributeFlag(PipelineContext& pipelineContext) override;
    std::string_view GetFeatureType() const override { return "SrpEngine.Feature.Blur"; }

private:
    NamedTarget rtHandle{"_BlurTexture"};
    TargetId overrideDestRt;
};

}    // namespace client
