#pragma once

#include "render/features/IFeature.h"
#include "scene/data/RSceneData.h"

namespace client {

/// The mist in the low places of a map, for the eyes of the main camera alone. Shaders see it as `SeenThroughFog` tells.
class RSceneHeightFog final : public IFeature {
public:
    void Initialize(const Ref<RSceneData>& newSceneData);
    void Release();

    using IFeature::Execute;
    void Execute(PassEvent, PipelineContext&) override {}
    void Execute(ProcessStep processStep, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::SingleInPassEvent; }
    std::string_view GetFeatureType() const override { return "RSceneHeightFog"; }

private:
    void UpdateProperties(PipelineContext& pipelineContext);
    void SetProperties(PipelineContext& pipelineContext);

    Ref<RSceneData> sceneData;
    bool isDirty = true, isEnable = false;
};

}    // namespace client
