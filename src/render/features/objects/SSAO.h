#pragma once

#include "render/pipeline/BaseConfiguredRender.h"
#include "render/targets/RenderTarget.h"

namespace client {

/// Finds corners and creases, which get less light, from the camera's depth. It is an entry of the pipeline asset's
/// `renderFeatures`. Later shaders read the remaining light from "_ScreenSpaceOcclusionTexture" and the colour of the shade from
/// "_ScreenSpaceOcclusionColor". A `ConfiguredRenderFeature` after this one can apply both to the picture:
///     {"type": "SrpEngine.Feature.SSAO", "useSSAO": true, "intensity": 1, "samleRadius": 0.8, "sampleCount": 12}
class SSAO final : public BaseConfiguredRender {
public:
    static void Describe();

    bool useSSAO = false;
    float intensity = 1;
    float samleRadius = 0.5f;    // the greatest distance at which a surface takes light from another one, in metres
    int sampleCount = 8;
    RtDimensionSize rtSize = RtDimensionSize::Full;
    Color color = black;

    void Execute(PassEvent passEvent, PipelineContext& pipelineContext) override;
    void Execute(ProcessStep processStep, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext&) override {
        return useSSAO ? AttributeFlag::ExpensivePreDepthMap : AttributeFlag::None;
    }
    void OnDestroyed() override;

private:
    void Render(CommandBuffer& cmd, PipelineContext& pipelineContext, const Ref<Material>& material) const;

    const NamedTarget rtHandle1{"_SSAO_OcclusionTexture1"}, rtHandle2{"_SSAO_OcclusionTexture2"};
};

}    // namespace client
