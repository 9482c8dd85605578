#pragma once

#include "core/util/Singleton.h"
#include "render/kernel/IExecute.h"
#include "render/optimize/culling/HizGenerator.h"

namespace client {

/// Keeps a depth pyramid of the main camera's picture, if the content asks for it. Nothing in the client reads it.
class Cullings final : public Singleton<Cullings>, public IExecute {
public:
    void Execute(ProcessStep processStep, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(const PipelineContext& pipelineContext) const;
    /// Call it after the depth of the camera's objects has been drawn.
    void TryGenerateHizMap(PipelineContext& pipelineContext) { hizGenerator.TryGenHizMipmap(pipelineContext); }

private:
    HizGenerator hizGenerator;
};

}    // namespace client
