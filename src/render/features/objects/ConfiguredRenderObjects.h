#pragma once

#include "engine/graphics/shading/Material.h"
#include "render/pipeline/BaseConfiguredRender.h"
#include "render/targets/RenderTarget.h"

namespace client {

/// Draws the camera's objects on some layers again, with other materials or into a texture that later draws of the camera can
/// read by its name. Stored as an entry of the pipeline asset's `renderFeatures`:
///     {"type": "SrpEngine.Feature.ConfiguredRenderObjects", "layer": "Player", "overrideOpaqueMaterial": "@outline.mat"}
class ConfiguredRenderObjects : public BaseConfiguredRender {
public:
    static void Describe();

    LayerMask layer{1};
    RenderingLayerMask renderingLayerMask = RenderingLayerMask::Default;
    bool isDrawkybox = false;
    Ref<Material> overrideOpaqueMaterial;
    std::string overrideOpaquePassName = "Forward";    // pass of the objects' own materials and of the override material
    Ref<Material> overrideTransparentMaterial;
    std::string overrideTransparentPassName = "Forward";
    std::string cmdName = "ConfiguredRenderObjects";
    bool isOffObjectData = false;    // without lightmaps and lights
    bool isRenderToRT = false;
    std::string renderTextureName = "ConfiguredRenderFeatureRT";
    RtDimensionSize rtDimensionSize = RtDimensionSize::Full;
    ColorRtForamt colorRtForamt = ColorRtForamt::RGB565;

    using BaseConfiguredRender::Execute;
    void Execute(PassEvent passEvent, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext& pipelineContext) override;

    virtual void DrawSkybox(PipelineContext& pipelineContext);
    virtual void DrawOpaque(PipelineContext& pipelineContext);
    virtual void DrawTransparent(PipelineContext& pipelineContext);

private:
    void TryUpdateData();
    void RenderToRT(PipelineContext& pipelineContext);
    void Render(PipelineContext& pipelineContext);

    std::vector<PassTag> passTagList;
    NamedTarget rtHandle;
    int opaquePassIndex = 0, transparentPassIndex = 0;
};

}    // namespace client
