#pragma once

#include "core/util/GameLayers.h"

namespace client {

/// The layers used by streamed maps: `Default`, `Invisible`, `Walkable` and `UI3D`.
using RGameLayers = GameLayers;

}    // namespace client
