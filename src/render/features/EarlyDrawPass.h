#pragma once

#include "render/kernel/IExecute.h"

namespace client {

/// Binds the target of a camera before it draws, and unbinds it afterwards.
class EarlyDrawPass final : public IExecute {
public:
    void Execute(ProcessStep processStep, PipelineContext& pipelineContext) override;
    void OnCameraRenderExecuteComplete(PipelineContext& pipelineContext);
};

}    // namespace client
