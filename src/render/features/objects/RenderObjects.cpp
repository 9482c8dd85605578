#include "render/features/objects/RenderObjects.h"

#include "render/features/Features.h"
#include "render/features/ISkybox.h"
#include "render/pipeline/PipelineNames.h"
#include "render/pipeline/RenderPipelineUtil.h"

namespace client {

RenderObjects::RenderObjects() : passTagList{PassTags::Forward, PassTags::DefaultUnlit} {}

void RenderObjects::Render(PipelineContext& pipelineContext) {
    DrawOpaque(pipelineContext);
    DrawSkybox(pipelineContext);
    DrawTransparent(pipelineContext);
}

void RenderObjects::DrawSkybox(PipelineContext& pipelineContext) { DrawAnySky(pipelineContext); }

void RenderObjects::DrawAnySky(PipelineContext& pipelineContext) {
    if (ISkybox* const sky = Features::Instance().GetOVerrideSkybox())
        sky->Draw(pipelineContext);
    else if (pipelineContext.camera->clearMode == CameraClear::Sky)
        pipelineContext.context->DrawSky();
}

void RenderObjects::DrawOpaque(PipelineContext& pipelineContext) {
    RenderPipelineUtil::DrawObjects(pipelineContext,
                                    {.queues = opaqueQueues, .objects = cullingMask, .layers = anyLod, .tags = passTagList});
}

void RenderObjects::DrawTransparent(PipelineContext& pipelineContext) {
    RenderPipelineUtil::DrawObjects(pipelineContext, {.queues = transparentQueues,
                                                      .objects = cullingMask,
                                                      .layers = anyLod,
                                                      .tags = passTagList,
                                                      .sorting = Sorting::Transparent});
}

}    // namespace client
