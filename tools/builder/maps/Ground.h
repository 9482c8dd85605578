#pragma once

#include "engine/graphics/resources/Mesh.h"
#include "formats/ConfigurationPack.h"

namespace builder {

/// The weights of the triangle's corners at a point, seen from above. Nothing if the point is outside.
std::optional<engine::Vector3> BarycentricAt(const std::array<engine::Vector3, 3>& triangle, float x, float z);

/// The ground of a map, and the obstacles on it. Players can walk where the ground is neither steep nor under water, but not
/// through obstacles.
class Ground {
public:
    void Add(const engine::Mesh& mesh, const engine::Matrix4& place);
    void AddObstacle(const engine::Mesh& mesh, const engine::Matrix4& place) { AddTriangles(obstacles, mesh, place); }

    /// The highest ground at a point, if there is any.
    std::optional<float> HeightAt(float x, float z) const;

    /// The corner of the ground with the smallest x and z, rounded down to the edge of a cell.
    engine::Vector2 GetCorner(float cellSize) const;
    /// The grid of cells on which players can walk. It starts at `GetCorner`, and its rows run along x.
    ConfigurationPack::WalkGrid MakeWalkGrid(int sceneId, float cellSize) const;

private:
    using Triangle = std::array<engine::Vector3, 3>;
    static void AddTriangles(std::vector<Triangle>& triangles, const engine::Mesh& mesh, const engine::Matrix4& place);

    std::vector<Triangle> triangles, obstacles;
    // The triangles of the ground that reach into each strip of the map: `HeightAt` searches no others. Every 128th strip has the
    // same list, so that even a huge triangle has few entries.
    std::array<std::vector<std::uint32_t>, 128> strips;
};

}    // namespace builder
