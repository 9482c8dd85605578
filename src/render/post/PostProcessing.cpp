#include "render/post/PostProcessing.h"

#include "render/features/Features.h"

namespace client {

void PostProcessing::Execute(ProcessStep processStep, PipelineContext& pipelineContext) {
    if (processStep != ProcessStep::CamerRender) return;
    Features::Instance().Execute(PassEvent::BeforeRenderingPostProcessing, pipelineContext);
    Features::Instance().Execute(PassEvent::AfterRenderingPostProcessing, pipelineContext);
}

}    // namespace client
