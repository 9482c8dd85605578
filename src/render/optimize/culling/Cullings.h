#pragma once

#include "core/util/Singleton.h"
#include "render/kernel/IExecute.h"
#include "render/pipeline/PipelineTypes.h"

namespace client {

/// Keeps a depth pyramid of what the main camera saw, for those who ask what was hidden.
class Cullings final : public Singleton<Cullings>, public IExecute {
public:
    void Execute(ProcessStep /*processStep*/, PipelineContext& /*pipelineContext*/) override {}
    AttributeFlag GetAttributeFlag(PipelineContext& /*pipelineContext*/) { return AttributeFlag::None; }
    void TryGenerateHizMap(PipelineContext& /*pipelineContext*/) {}
};

}    // namespace client
