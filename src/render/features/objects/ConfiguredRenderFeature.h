#pragma once

#include "engine/graphics/shading/Material.h"
#include "render/pipeline/BaseConfiguredRender.h"
#include "render/targets/RenderTarget.h"

namespace client {

/// Draws the camera's picture through a material, as an entry of the pipeline asset's `renderFeatures`:
///     {"type": "SrpEngine.Feature.ConfiguredRenderFeature", "renderType": "ProcessIRT", "material": "@sepia.mat"}
class ConfiguredRenderFeature final : public BaseConfiguredRender {
public:
    static void Describe();

    enum class RenderType {
        GenerateRT,    // into a texture that later draws of the camera can read by its name
        ProcessIRT,    // replaces the picture itself
    };
    RenderType renderType = RenderType::GenerateRT;
    Ref<Material> material;    // null: nothing is drawn
    std::string passName = "Forward";
    std::string cmdName = "ConfiguredRenderFeature";
    std::string renderTextureName = "ConfiguredRenderFeatureRT";
    RtDimensionSize rtDimensionSize = RtDimensionSize::Full;
    ColorRtForamt colorRtForamt = ColorRtForamt::RGB565;    // not used, the texture has the format of the camera

    using BaseConfiguredRender::Execute;
    void Execute(PassEvent passEvent, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return attributeFlag | AttributeFlag::Intermediate; }

private:
    void TryUpdateData();
    void RenderForGenerateRT(PipelineContext& pipelineContext);

    NamedTarget rtHandle;
    int passIndex = 0;
};

}    // namespace client
