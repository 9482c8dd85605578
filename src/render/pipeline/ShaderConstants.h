#pragma once

#include "render/kernel/IExecute.h"

namespace client {

/// Tells the shaders the time and the ambient light of the frame, and where the camera stands.
class ShaderConstants final : public IExecute {
public:
    void Execute(ProcessStep processStep, PipelineContext& pipelineContext) override;

private:
    static void SetFrameValues(PipelineContext& pipelineContext);
    static void SetCameraValues(PipelineContext& pipelineContext);
    static void SetAir(PipelineContext& pipelineContext, bool isInWorld);
};

}    // namespace client
