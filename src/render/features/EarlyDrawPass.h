#pragma once

#include "render/kernel/IExecute.h"

namespace client {

/// Binds what a camera draws into, and leaves it when the camera is done.
class EarlyDrawPass final : public IExecute {
public:
    void Execute(ProcessStep processStep, PipelineContext& pipelineContext) override;
    void OnCameraRenderExecuteComplete(PipelineContext& pipelineContext);
};

}    // namespace client
