#include "render/features/water/UnderWater.h"

#include "engine/graphics/shading/ShaderVariants.h"
#include "render/pipeline/PipelineContext.h"
#include "render/targets/RenderTarget.h"

namespace client {

void UnderWater::Execute(PassEvent, PipelineContext& pipelineContext) {
    if (material && ShaderVariants::AreReady(*material))
        RenderTarget::Instance().Redraw(pipelineContext, "Under Water", material, 0,
                                        RenderBufferAction::ColorOnlyStoreClearAll());
}

}    // namespace client
