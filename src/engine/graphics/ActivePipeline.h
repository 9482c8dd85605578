#pragma once

#include "engine/graphics/RenderPipeline.h"

namespace engine {

/// Makes the pipeline of the active asset when there is none yet.
RenderPipeline& GetActivePipeline();
void DisposePipeline();

}    // namespace engine
