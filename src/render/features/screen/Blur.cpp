#include "render/features/screen/Blur.h"

#include "render/features/screen/BlurSteps.h"
#include "render/features/screen/Grab.h"
#include "render/pipeline/Cameras.h"
#include "render/targets/RenderTextures.h"

namespace client {

void Blur::Execute(PassEvent, PipelineContext& pipelineContext) {
    const bool isElsewhere = overrideDestRt.kind != TargetId::Kind::None;
    const TargetId picture = RenderTarget::Instance().GetActiveColorRT();
    const auto cmd = CommandBuffer::Take("BlurFeature");
    cmd->TakeTemporary(rtHandle.id, RenderTextures::GetColorRtDescriptor(pipelineContext, RtDimensionSize::Full, false));
    BlurSteps(pipelineContext, blurFactor, Cameras::s_cameraWidth, Cameras::s_cameraHeight)
        .Record(*cmd, picture, rtHandle.Identifier(), isElsewhere ? overrideDestRt : picture);
    cmd->ReleaseTemporary(rtHandle.id);
    pipelineContext.context->Execute(*cmd);
    RenderTarget::Instance().RevertRenderTarget(pipelineContext);
}

AttributeFlag Blur::GetAttributeFlag(PipelineContext&) { return FlagsForCopy(overrideDestRt); }

}    // namespace client
