#pragma once

#include "render/features/IFeature.h"
#include "render/targets/RenderTarget.h"

namespace client {

/// Copies the camera's picture into the destination. Without one, copies it into the named texture, which later draws of the
/// camera can read.
void GrabPicture(PipelineContext& pipelineContext, std::string_view cmdName, TargetId destination, const NamedTarget& named,
                 RtDimensionSize size, ColorRtForamt format, const Ref<Material>& material = nullptr);

/// What a copy needs from the camera. All copies without a destination share one texture, so only one of them runs at each event.
AttributeFlag FlagsForCopy(const TargetId& destination);

/// Copies the camera's current picture into a texture of the owner. Without one, later draws of the camera can read the copy as
/// "_GrabTexture".
class Grab final : public IFeature {
public:
    // For "_GrabTexture" only.
    RtDimensionSize rtDimensionSize = RtDimensionSize::Full;
    ColorRtForamt colorRtForamt = ColorRtForamt();    // 0: 8 bits a channel

    void SetOverrideDestRt(const TargetId& destRt) { overrideDestRt = destRt; }

    void Execute(PassEvent passEvent, PipelineContext& pipelineContext) override;
    void Execute(ProcessStep, PipelineContext&) override {}
    AttributeFlag GetAttributeFlag(PipelineContext& pipelineContext) override;
    std::string_view GetFeatureType() const override { return "SrpEngine.Feature.Grab"; }

private:
    NamedTarget rtHandle{"_GrabTexture"};
    TargetId overrideDestRt;
};

}    // namespace client
