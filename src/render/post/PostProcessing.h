#pragma once

#include "render/kernel/IExecute.h"
#include "render/pipeline/PipelineTypes.h"

namespace client {

/// The last step of a camera: effects over its finished picture.
class PostProcessing final : public IExecute {
public:
    void Execute(ProcessStep processStep, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext& /*pipelineContext*/) { return AttributeFlag::None; }
};

}    // namespace client
