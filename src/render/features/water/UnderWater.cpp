#include "render/features/water/UnderWater.h"

#include "engine/graphics/shading/ShaderVariants.h"
#include "render/pipeline/PipelineContext.h"
#include "render/targets/RenderTarget.h"

namespace client {

void UnderWater::Execute(PassEvent, PipelineContext& pipelineContext) {
    RenderTarget& target = RenderTarget::Instance();
    const Ref<RenderTexture> source = target.GetIntermediateColorRT();
    if (!material || !source || !ShaderVariants::AreReady(*material)) return;
    const Ref<RenderTexture> next = target.NextIntermediateColorRT(pipelineContext, RenderBufferAction::ColorOnlyStoreClearAll());
    const auto cmd = CommandBuffer::Take("Under Water");
    cmd->Blit(source, next, material, 0);
    pipelineContext.context->Execute(*cmd);
    target.RevertRenderTarget(pipelineContext);
}

}    // namespace client
