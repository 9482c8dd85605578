#pragma once

#include "core/Client.h"

namespace client {

class PipelineContext;

/// The points of a frame at which the pipeline's steps run.
enum class ProcessStep {
    MonitorRenderBegin,    // once, before the first camera
    CameraRenderBegin,
    CamerRender,
    CamerRenderEnd,      // after the camera's commands have been submitted
    MonitorRenderEnd,    // once, after the last camera
    PipelineDispose,
};

/// A step of the pipeline. From `CameraRenderBegin` on, the context describes the current camera.
class IExecute {
public:
    virtual ~IExecute() = default;
    virtual void Execute(ProcessStep processStep, PipelineContext& pipelineContext) = 0;
};

}    // namespace client
