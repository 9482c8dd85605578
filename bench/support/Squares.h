#pragma once

#include "engine/graphics/resources/Mesh.h"

namespace engine {

/// The reference for a canvas: writes this number of squares into the mesh, and uploads it to the GPU.
inline void WriteSquares(Mesh& mesh, int count) {
    mesh.Clear();
    for (int i = 0; i < count; ++i) {
        const auto x = static_cast<float>(i % 100), y = static_cast<float>(i / 100);
        const auto first = static_cast<std::uint32_t>(mesh.positions.size());
        for (const Vector2& corner : {Vector2(0, 0), Vector2(0, 1), Vector2(1, 1), Vector2(1, 0)}) {
            mesh.positions.push_back({x + corner.x, y + corner.y, 0});
            mesh.uvs[0].push_back(corner);
            mesh.colors.push_back({});
        }
        mesh.indices.insert(mesh.indices.end(), {first, first + 1, first + 2, first + 2, first + 3, first});
    }
    mesh.parts.push_back({0, static_cast<int>(mesh.indices.size())});
    mesh.MarkChanged();
    mesh.GetGpu();
}

}    // namespace engine
