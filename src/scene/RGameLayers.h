#pragma once

#include "core/util/GameLayers.h"

namespace client {

/// The layers that streamed maps go by: `Default`, `Invisible`, `Walkable` and `UI3D`.
using RGameLayers = GameLayers;

}    // namespace client
