#pragma once

#include "render/kernel/IExecute.h"
#include "render/settings/PipelineTypes.h"
#include "render/targets/RenderTarget.h"

namespace client {

/// Makes the depth of the main camera's scene readable for effects, as "_CameraDepthTexture". Either the opaque objects
/// are drawn once more before all else, or their depth is copied after they were drawn; the pipeline asset says which.
class DepthMap final : public IExecute {
public:
    enum class DrawMode { None, PreDraw, DelayBlit };

    ~DepthMap() override { ReleaseGPUDepthMap(); }

    void Execute(ProcessStep processStep, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(const PipelineContext& pipelineContext) const;
    /// For the current camera, before its steps run.
    void CalcDepthDrawMode(const PipelineContext& pipelineContext);
    /// Copies the depth of the opaque objects. The device must have compute shaders, and the asset must want them.
    void CopyDepthMap(PipelineContext& pipelineContext);
    void DrawTransparentDepth(PipelineContext&) {}    // transparent things have no depth

    /// Where the depth can be read, whichever way it was made.
    static TargetId GetDepthmapIdentifier();

private:
    void PreDrawDepthMap(PipelineContext& pipelineContext);
    void TryCreateGPUDepthMap(const PipelineContext& pipelineContext);
    void ReleaseGPUDepthMap();

    DrawMode drawMode = DrawMode::DelayBlit;
    Ref<RenderTexture> gpuDepthMap;    // of the copy; kept from frame to frame
};

}    // namespace client
