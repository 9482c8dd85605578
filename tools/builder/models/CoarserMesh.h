#pragma once

#include "engine/graphics/resources/Mesh.h"

namespace builder {

/// The same shape with that share of its triangles, or as close as it gets. Bones pull at it as before.
engine::Ref<engine::Mesh> MakeCoarser(const engine::Mesh& mesh, float share);

}    // namespace builder
