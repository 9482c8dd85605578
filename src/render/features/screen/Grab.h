#pragma once

#include "render/features/IFeature.h"
#include "render/targets/RenderTarget.h"

namespace client {

/// Copies the camera's picture: to the destination, or without one into the named texture, which the camera's later draws see.
void GrabPicture(PipelineContext& pipelineContext, std::string_view cmdName, TargetId destination, const NamedTarget& named,
                 RtDimensionSize size, ColorRtForamt format, const Ref<Material>& material = nullptr);

/// What a copy needs from the camera. Those without a destination share one texture, so only one of them runs at each event.
AttributeFlag FlagsForCopy(const TargetId& destination);

/// Copies the camera's picture as it is then: into a texture of its owner, or for the camera's later draws under the name
/// "_GrabTexture".
class Grab final : public IFeature {
public:
    // Of "_GrabTexture".
    RtDimensionSize rtDimensionSize = RtDimensionSize::Full;
    ColorRtForamt colorRtForamt = ColorRtForamt();    // 8 bits a channel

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
