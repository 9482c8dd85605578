#pragma once

#include "render/kernel/IExecute.h"
#include "render/settings/PipelineTypes.h"

namespace client {

/// An effect on a camera's finished picture. It runs only for cameras that `IsOpening` returns true for.
class IPost : public IExecute {
public:
    virtual bool IsOpening(PipelineContext& pipelineContext) = 0;
    /// What the effect needs from the camera.
    virtual AttributeFlag GetAttributeFlag(PipelineContext& pipelineContext) = 0;
};

}    // namespace client
