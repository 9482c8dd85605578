#pragma once

#include <cmath>

#include "core/util/GameLayers.h"

namespace client {

/// What one can stand on or lean against.
inline LayerMask SolidLayers() { return GameLayers::MaskOf({GameLayers::Walkable, GameLayers::BigBuilding}); }

/// False when some part of it is infinite or no number: nobody should go there.
inline bool IsPlace(Vector3 position) { return std::isfinite(glm::dot(position, position)); }

}    // namespace client
