/*
 * Runs the BeforeEarlyDrawPass features, then pushes one target for the camera, which
 * OnCameraRenderExecuteComplete pops.
 */
#include "render/features/EarlyDrawPass.h"

#include "render/features/Features.h"
#include "render/pipeline/PipelineContext.h"
#include "render/targets/RenderTarget.h"

namespace client {

void EarlyDrawPass::Execute(ProcessStep processStep, PipelineContext& pipelineContext) {
    if (processStep != ProcessStep::CamerRender) return;
    Features::Instance().Execute(PassEvent::BeforeEarlyDrawPass, pipelineContext);
    RenderTarget& target = RenderTarget::Instance();
    // Without the Intermediate flag, OverrideIntermediate has no effect. With both flags but no
    // override target, the ordinary intermediate is used.
    if (!Has(pipelineContext.camerasAttributeFlag, AttributeFlag::Intermediate))
        target.PushCamera(pipelineContext);
    else if (Has(pipelineContext.camerasAttributeFlag, AttributeFlag::OverrideIntermediate) && target.GetOverrideIntermediate())
        target.PushOverrideIntermediate(pipelineContext);
    else
        target.PushIntermediate(pipelineContext);
}

// Must follow Execute, as it removes the one target pushed there.
void EarlyDrawPass::OnCameraRenderExecuteComplete(PipelineContext& pipelineContext) {
    RenderTarget::Instance().Pop(pipelineContext);
}

}    // namespace client
