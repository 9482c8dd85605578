#pragma once

#include "render/kernel/IExecute.h"
#include "render/settings/PipelineTypes.h"
#include "render/targets/RenderTarget.h"

namespace client {

/// Makes the depth of the main camera's scene readable for effects, as "_CameraDepthTexture". Either the opaque objects are drawn
/// into it before everything else, or their depth is copied after they are drawn; the pipeline asset says which.
class DepthMap final : public IExecute {
public:
    enum class DrawMode { None, PreDraw, DelayBlit };

    ~DepthMap() override { ReleaseGPUDepthMap(); }

    void Execute(ProcessStep processStep, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(const PipelineContext& pipelineContext) const;
    /// Call it for the current camera before its steps run.
    void CalcDepthDrawMode(const PipelineContext& pipelineContext);
    /// Copies the depth of the opaque objects. Needs compute shaders, and `GPUDrivenFlag::GenDepthMap` in the asset.
    void CopyDepthMap(PipelineContext& pipelineContext);
    void DrawTransparentDepth(PipelineContext&) {}    // transparent objects write no depth

    /// The depth texture, whichever way it was made.
    static TargetId GetDepthmapIdentifier();

private:
    void PreDrawDepthMap(PipelineContext& pipelineContext);
    void TryCreateGPUDepthMap(const PipelineContext& pipelineContext);
    void ReleaseGPUDepthMap();

    DrawMode drawMode = DrawMode::DelayBlit;
    Ref<RenderTexture> gpuDepthMap;    // the copied depth; kept between frames
};

}    // namespace client
