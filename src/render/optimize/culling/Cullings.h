#pragma once

#include "core/util/Singleton.h"
#include "render/kernel/IExecute.h"
#include "render/optimize/culling/HizGenerator.h"

namespace client {

/// Keeps a depth pyramid of what the main camera saw, for those who ask what was hidden.
class Cullings final : public Singleton<Cullings>, public IExecute {
public:
    void Execute(ProcessStep processStep, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(const PipelineContext& pipelineContext) const;
    /// After the camera's objects have left their depth.
    void TryGenerateHizMap(PipelineContext& pipelineContext) { hizGenerator.TryGenHizMipmap(pipelineContext); }

private:
    HizGenerator hizGenerator;
};

}    // namespace client
