#pragma once

#include "engine/graphics/drawing/RenderPipeline.h"

namespace engine {

/// One call of the active asset's pipeline, which is made when there is none yet. False when it threw; that is logged.
bool RenderWithActivePipeline(RenderContext& context, std::span<Camera* const> cameras);
/// At once, or at the end of the call that is running.
void DisposePipeline();

}    // namespace engine
