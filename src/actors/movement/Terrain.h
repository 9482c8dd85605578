#pragma once

#include "core/util/GameLayers.h"

namespace client {

/// The layers of ground and buildings.
inline LayerMask SolidLayers() { return GameLayers::MaskOf({GameLayers::Walkable, GameLayers::BigBuilding}); }

}    // namespace client
