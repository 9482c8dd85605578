#pragma once

#include "engine/graphics/components/Projector.h"
#include "engine/graphics/drawing/CullingResults.h"
#include "render/features/IFeature.h"

namespace client {

/// Draws the objects in the box in front of a projector again, with the projector's material, for example light patterns on the
/// ground. The box always uses the orthographic size, and keeps the length that it had when this was created; position and
/// direction may change. The material gets no matrix, so its shader must use world positions.
class ProjectorEx final : public IFeature {
public:
    explicit ProjectorEx(const Ref<Projector>& projector);

    void Execute(PassEvent passEvent, PipelineContext& pipelineContext) override;
    void Execute(ProcessStep, PipelineContext&) override {}
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::Intermediate; }
    std::string_view GetFeatureType() const override { return "SrpEngine.ProjectorEx"; }

private:
    Ref<Projector> projector;
    Matrix4 box{1.0f};
    CullingResults cullingResults;
};

}    // namespace client
