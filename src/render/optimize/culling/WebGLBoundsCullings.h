#pragma once

#include "render/kernel/RenderService.h"

namespace client {

/// Switches off what the main camera can't see or what is too small for it.
class WebGLBoundsCullings final : public RenderService<WebGLBoundsCullings> {};

}    // namespace client
