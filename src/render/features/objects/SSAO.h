#pragma once

#include "render/pipeline/BaseConfiguredRender.h"
#include "render/targets/RenderTarget.h"

namespace client {

/// Finds corners and creases, where less light arrives, from the camera's depth. It stands in the pipeline asset's
/// `renderFeatures`. The shaders behind it see how much light is left as "_ScreenSpaceOcclusionTexture", and what the rest
/// becomes as "_ScreenSpaceOcclusionColor"; a `ConfiguredRenderFeature` that follows can lay both over the picture:
///     {"type": "SrpEngine.Feature.SSAO", "useSSAO": true, "intensity": 1, "samleRadius": 0.8, "sampleCount": 12}
class SSAO final : public BaseConfiguredRender {
public:
    static void Describe();

    bool useSSAO = false;
    float intensity = 1;
    float samleRadius = 0.5f;    // how far away something may lie and still take light, in metres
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
