#pragma once

#include "render/features/IFeature.h"
#include "render/targets/RenderTarget.h"

namespace client {

/// Copies the camera's picture into a texture of its owner, or for the camera's later draws under the name of its tag with
/// "_GrabV9Cache" behind it.
class GrabV9 final : public IFeature {
public:
    explicit GrabV9(const std::string& tag) : cmdName(tag + "GrabV9Feature"), rtHandle{tag + "_GrabV9Cache"} {}

    RtDimensionSize rtDimensionSize = RtDimensionSize::Full;    // of the named texture

    void SetOverrideDestRt(const TargetId& destRt) { overrideDestRt = destRt; }

    void Execute(PassEvent passEvent, PipelineContext& pipelineContext) override;
    void Execute(ProcessStep, PipelineContext&) override {}
    AttributeFlag GetAttributeFlag(PipelineContext& pipelineContext) override;
    std::string_view GetFeatureType() const override { return "GrabV9"; }

private:
    std::string cmdName;
    NamedTarget rtHandle;
    TargetId overrideDestRt;
};

}    // namespace client
