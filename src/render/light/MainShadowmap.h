#pragma once

#include <array>

#include "engine/graphics/drawing/CullingResults.h"
#include "render/kernel/IExecute.h"
#include "render/settings/PipelineTypes.h"

namespace engine {
class CommandBuffer;
}

namespace client {

/// The shadows of the main light, for the frame's first camera when that is the main one. What throws shadows is drawn into
/// one texture, with a tile for each cascade: a part of the view, the nearer the finer. Shaders either ask that texture
/// while they draw, or the finished opaque picture is darkened at once (`useScreenShadow`).
class MainShadowmap final : public IExecute {
public:
    static constexpr int mostCascades = 4;

    ~MainShadowmap() override { ReleaseShadowmap(); }

    void Execute(ProcessStep processStep, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(const PipelineContext& pipelineContext) const;
    /// After the opaque objects: darkens them where they lie in shadow, if that is not done by now.
    void ResolveScreenSpaceShadow(PipelineContext& pipelineContext);

private:
    struct ShadowTileData {
        ShadowView view;
        Matrix4 shadowTransform{1.0f};    // from the world into the tile
        int offsetX = 0, offsetY = 0, resolution = 0;
    };

    bool CalcShadowIsOpening(const PipelineContext& pipelineContext);
    bool BuildDirectionalLightMatrix(const PipelineContext& pipelineContext, float nearPlane, int shadowResolution);
    void ReleaseShadowmap();
    void RenderCSM(PipelineContext& pipelineContext);
    void SetShadowValues(const PipelineContext& pipelineContext, CommandBuffer& cmd, const Light& light) const;
    void ClearShadowState(PipelineContext& pipelineContext);

    Ref<RenderTexture> shadowmap;    // kept while there are shadows
    int shadowmapWidth = 0, shadowmapHeight = 0;
    int cascadeCount = 0;
    std::array<ShadowTileData, mostCascades> tiles;
    bool isUseScreenShadow = false;
};

}    // namespace client
