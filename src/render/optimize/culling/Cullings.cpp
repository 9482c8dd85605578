#include "render/optimize/culling/Cullings.h"

namespace client {

void Cullings::Execute(ProcessStep processStep, PipelineContext& pipelineContext) {
    if (processStep == ProcessStep::PipelineDispose) hizGenerator.ReleaseHizMipmap(pipelineContext);
}

AttributeFlag Cullings::GetAttributeFlag(const PipelineContext& pipelineContext) const {
    return hizGenerator.GetAttributeFlag(pipelineContext);
}

}    // namespace client
