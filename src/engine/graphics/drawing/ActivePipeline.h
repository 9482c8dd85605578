#pragma once

#include "engine/graphics/drawing/RenderPipeline.h"

namespace engine {

/// Calls the active asset's pipeline, and creates it first if necessary. False if it threw; the exception is logged.
bool RenderWithActivePipeline(RenderContext& context, std::span<Camera* const> cameras);
/// Disposes the active pipeline now, or at the end of the running render call.
void DisposePipeline();

}    // namespace engine
