#pragma once

#include "engine/graphics/shading/Material.h"
#include "render/pipeline/BaseConfiguredRender.h"
#include "render/targets/RenderTarget.h"

namespace client {

/// Runs a material over the camera's picture, as an entry of the pipeline asset's `renderFeatures`:
///     {"type": "SrpEngine.Feature.ConfiguredRenderFeature", "renderType": "ProcessIRT", "material": "@sepia.mat"}
class ConfiguredRenderFeature final : public BaseConfiguredRender {
public:
    static void Describe();

    enum class RenderType {
        GenerateRT,    // into a texture that the camera's later draws see by its name
        ProcessIRT,    // in its place
    };
    RenderType renderType = RenderType::GenerateRT;
    Ref<Material> material;    // without one there is nothing to do
    std::string passName = "Forward";
    std::string cmdName = "ConfiguredRenderFeature";
    std::string renderTextureName = "ConfiguredRenderFeatureRT";
    RtDimensionSize rtDimensionSize = RtDimensionSize::Full;
    ColorRtForamt colorRtForamt = ColorRtForamt::RGB565;    // the texture gets that of the camera

    using BaseConfiguredRender::Execute;
    void Execute(PassEvent passEvent, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return attributeFlag | AttributeFlag::Intermediate; }

private:
    void TryUpdateData();
    void RenderForGenerateRT(PipelineContext& pipelineContext);
    void RenderForProcessIRT(PipelineContext& pipelineContext);

    NamedTarget rtHandle;
    int passIndex = 0;
};

}    // namespace client
