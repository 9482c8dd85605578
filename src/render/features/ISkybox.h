#pragma once

#include "core/Client.h"

namespace client {

class PipelineContext;

/// Replaces the scene's sky while it is set with `Features::SetOverrideSkybox`. The destructor removes it.
class ISkybox {
public:
    virtual ~ISkybox();
    /// Returns false if there was nothing to draw.
    virtual bool Draw(PipelineContext& pipelineContext) = 0;
};

}    // namespace client
