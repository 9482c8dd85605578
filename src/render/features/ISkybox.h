#pragma once

#include "core/Client.h"

namespace client {

class PipelineContext;

/// Replaces the sky of the scene once it is handed to `Features::SetOverrideSkybox`; it takes itself back when it goes.
class ISkybox {
public:
    virtual ~ISkybox();
    /// False when there was nothing to draw.
    virtual bool Draw(PipelineContext& pipelineContext) = 0;
};

}    // namespace client
