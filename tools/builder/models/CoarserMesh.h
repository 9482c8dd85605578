#pragma once

#include "engine/graphics/resources/Mesh.h"

namespace builder {

/// Returns the same shape with about that share of the triangles. Bones move it as before.
engine::Ref<engine::Mesh> MakeCoarser(const engine::Mesh& mesh, float share);

}    // namespace builder
