#pragma once

#include "render/kernel/RenderService.h"

namespace client {

class PipelineContext;

/// Draws many copies of a mesh at once.
class GPUInstances final : public RenderService<GPUInstances> {
public:
    void Draw(PipelineContext& /*pipelineContext*/) {}
};

}    // namespace client
