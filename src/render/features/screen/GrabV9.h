#pragma once

#include "render/features/IFeature.h"
#include "render/targets/RenderTarget.h"

namespace client {

/// Copies the camera's picture into a texture of the owner. Without one, later draws of the camera can read the copy under the
/// tag followed by "_GrabV9Cache".
class GrabV9 final : public IFeature {
public:
    explicit GrabV9(const std::string& tag) : cmdName(tag + "GrabV9Feature"), rtHandle{tag + "_GrabV9Cache"} {}

    RtDimensionSize rtDimensionSize = RtDimensionSize::Full;    // for the named texture only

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
