#pragma once

#include <array>

#include "engine/graphics/drawing/RenderContext.h"
#include "render/pipeline/PipelineNames.h"
#include "render/pipeline/RenderPipelineUtil.h"
#include "render/targets/RenderTarget.h"

namespace client {

class DepthMap;
class MainShadowmap;

/// Draws a camera's scene: opaque objects, the sky, then transparent objects, with the features in between. Cameras of the UI
/// draw only transparent objects. The rendering layers of a renderer say which draws include it.
class DrawPass final : public IExecute, public IBlit {
public:
    DrawPass(DepthMap& depthMap, MainShadowmap& mainShadowmap) : depthMap(depthMap), mainShadowmap(mainShadowmap) {}

    void Execute(ProcessStep processStep, PipelineContext& pipelineContext) override;
    void BlitToBackBuffer(PipelineContext& pipelineContext, const TargetId& colorRT) override;
    AttributeFlag GetAttributeFlag(const PipelineContext& pipelineContext) const;

    /// Restricts the main camera to renderers on these layers. 0 removes the restriction.
    static void SetOverridRenderLayerMask(std::uint32_t layerMask) {
        overrideLayerMask = static_cast<RenderingLayerMask>(layerMask);
    }

private:
    void Draw(PipelineContext& pipelineContext, ObjectDraw draw);
    void DrawScene(PipelineContext& pipelineContext);
    void DrawSolids(PipelineContext& pipelineContext, bool isAlphaTest);
    void DrawSkybox(PipelineContext& pipelineContext);
    void DrawTransparent(PipelineContext& pipelineContext);

    static inline RenderingLayerMask overrideLayerMask = RenderingLayerMask::None;
    // Members, as clang may fill constants of the .cpp before `PassTags`.
    const std::array<PassTag, 1> depthTags{PassTags::DepthOnly}, depthMidTags{PassTags::DepthOnly_Mid},
        forwardMidTags{PassTags::Forward_Mid};
    const std::array<PassTag, 2> forwardTags{PassTags::Forward, PassTags::DefaultUnlit};
    DepthMap& depthMap;
    MainShadowmap& mainShadowmap;
};

}    // namespace client
