#pragma once

#include "engine/graphics/resources/Mesh.h"
#include "formats/ConfigurationPack.h"

namespace builder {

/// How much of a point each corner of a triangle holds, looking down; nothing outside.
std::optional<engine::Vector3> SharesAt(const std::array<engine::Vector3, 3>& triangle, float x, float z);

/// The ground of a map and what stands on it. Players walk where it is neither steep nor under water, and not through
/// things.
class Ground {
public:
    void Add(const engine::Mesh& mesh, const engine::Matrix4& place) { AddTriangles(triangles, mesh, place); }
    void AddObstacle(const engine::Mesh& mesh, const engine::Matrix4& place) { AddTriangles(obstacles, mesh, place); }

    /// The highest ground at a point, if there is any.
    std::optional<float> HeightAt(float x, float z) const;

    /// Its corner with the smallest x and z, on the edge of a cell.
    engine::Vector2 GetCorner(float cellSize) const;
    /// Cells count from that corner, along x and then along z.
    ConfigurationPack::WalkGrid FindWays(int sceneId, float cellSize) const;

private:
    using Triangle = std::array<engine::Vector3, 3>;
    static void AddTriangles(std::vector<Triangle>& triangles, const engine::Mesh& mesh, const engine::Matrix4& place);

    std::vector<Triangle> triangles, obstacles;
};

}    // namespace builder
