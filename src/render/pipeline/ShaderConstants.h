#pragma once

#include "engine/base/Maths.h"
#include "render/kernel/IExecute.h"

namespace client {

/// Passes the frame's time and ambient light and the camera's position to the shaders.
class ShaderConstants final : public IExecute {
public:
    void Execute(ProcessStep processStep, PipelineContext& pipelineContext) override;

private:
    static void SetFrameValues(PipelineContext& pipelineContext);
    static void SetCameraValues(PipelineContext& pipelineContext);
    void SetAir(PipelineContext& pipelineContext, bool isInWorld);

    Vector4 shadowsOfWorld;    // their strength, while the UI is drawn
};

}    // namespace client
