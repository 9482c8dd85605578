#pragma once

#include "render/features/IFeature.h"
#include "render/targets/RenderTarget.h"

namespace client {

/// Blurs the camera's picture where it is, or into a texture of its owner.
class Blur final : public IFeature {
public:
    float blurFactor = 3;    // the kernel's step, in 1/512 of the picture's height

    /// None: the picture itself is blurred.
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
