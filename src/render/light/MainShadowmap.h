#pragma once

#include <array>

#include "engine/graphics/drawing/CullingResults.h"
#include "render/kernel/IExecute.h"
#include "render/settings/PipelineTypes.h"

namespace engine {
class CommandBuffer;
}

namespace client {

/// The shadows of the main light. They are drawn only if the main camera is the first one of the frame. The shadow casters are
/// drawn into one texture with a tile for each cascade, which is a section of the view; nearer sections are finer. Either shaders
/// read that texture while they draw, or the finished opaque picture is darkened in one pass (`useScreenShadow`).
class MainShadowmap final : public IExecute {
public:
    static constexpr int mostCascades = 4;

    ~MainShadowmap() override { ReleaseShadowmap(); }

    void Execute(ProcessStep processStep, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(const PipelineContext& pipelineContext) const;
    /// Call it after the opaque objects are drawn. Darkens them where they are in shadow, unless that is already done.
    void ResolveScreenSpaceShadow(PipelineContext& pipelineContext);

private:
    struct ShadowTileData {
        ShadowView view;
        Matrix4 shadowTransform{1.0f};    // from world space into the tile
        int offsetX = 0, offsetY = 0, resolution = 0;
    };

    bool CalcShadowIsOpening(const PipelineContext& pipelineContext);
    bool BuildDirectionalLightMatrix(const PipelineContext& pipelineContext, float nearPlane, int shadowResolution);
    void ReleaseShadowmap();
    void RenderCSM(PipelineContext& pipelineContext);
    void SetShadowValues(const PipelineContext& pipelineContext, CommandBuffer& cmd, const Light& light) const;
    void ClearShadowState(PipelineContext& pipelineContext);

    Ref<RenderTexture> shadowmap;    // kept while shadows are on
    int shadowmapWidth = 0, shadowmapHeight = 0;
    int cascadeCount = 0;
    std::array<ShadowTileData, mostCascades> tiles;
    bool isUseScreenShadow = false;
};

}    // namespace client
