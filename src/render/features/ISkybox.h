#pragma once

#include "core/Client.h"

namespace client {

class PipelineContext;

/// Replaces the scene's sky, from `Features::AddOverrideSkybox` to `RemoveOverrideSkybox`. The destructor removes it, too.
class ISkybox {
public:
    virtual ~ISkybox();
    /// Whether there is anything to draw yet. Until then, the sky from before shows.
    virtual bool IsReady() const { return true; }
    /// Returns false if there was nothing to draw.
    virtual bool Draw(PipelineContext& pipelineContext) = 0;
};

}    // namespace client
