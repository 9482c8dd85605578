#pragma once

#include "engine/graphics/components/Projector.h"
#include "engine/graphics/drawing/CullingResults.h"
#include "render/features/IFeature.h"

namespace client {

/// Draws what lies in the box before a projector once more, with the projector's material: light patterns on the ground.
/// It is always the box of the orthographic size, and as long as it was when this was made; place and direction may change.
/// The material gets no matrix, so its shader goes by the place in the world.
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
