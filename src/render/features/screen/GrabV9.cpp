#include "render/features/screen/GrabV9.h"

#include "render/features/screen/Grab.h"
#include "render/pipeline/PipelineContext.h"

namespace client {

void GrabV9::Execute(PassEvent, PipelineContext& pipelineContext) {
    GrabPicture(pipelineContext, cmdName, overrideDestRt, rtHandle, rtDimensionSize, ColorRtForamt::RGB565,
                pipelineContext.TryGetSharedMaterial(pipelineContext.resources->builtinShaders.blit));
}

AttributeFlag GrabV9::GetAttributeFlag(PipelineContext&) { return FlagsForCopy(overrideDestRt); }

}    // namespace client
