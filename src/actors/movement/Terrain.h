#pragma once

#include "core/util/GameLayers.h"

namespace client {

/// What one can stand on or lean against.
inline LayerMask SolidLayers() { return GameLayers::MaskOf({GameLayers::Walkable, GameLayers::BigBuilding}); }

}    // namespace client
