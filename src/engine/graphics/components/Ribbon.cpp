/*
 * Builds a strip of quads that turns its flat side to the camera. Each point gives two vertices,
 * offset to either side at right angles to both the line of sight and the ribbon's direction
 * there, and two triangles join it to the point before. Fewer than two points leave the mesh
 * cleared.
 */
#include "engine/graphics/components/Ribbon.h"

#include "engine/graphics/components/Camera.h"
#include "engine/graphics/resources/Mesh.h"
#include "engine/object/Transform.h"

namespace engine {

void WriteRibbon(Mesh& mesh, const Camera& camera, std::span<const RibbonPoint> points, bool isLoop) {
    mesh.Clear();
    if (points.size() < 2) return;
    const Vector3 eye = camera.GetTransform().GetPosition(), ahead = camera.GetTransform().GetForward();
    const std::size_t last = points.size() - 1;
    for (std::size_t i = 0; i <= last; ++i) {
        const RibbonPoint& point = points[i];
        // The first and the last point of a loop are at the same position.
        const Vector3 before = points[i > 0 ? i - 1 : isLoop ? last - 1 : 0].position;
        // At the seam of a loop, both ends get the same direction, so their edges meet: with 5
        // points, point 0 and point 4 both use points 3 and 1.
        const Vector3 after = points[i < last ? i + 1 : isLoop ? 1 : last].position;
        // Lines of sight are parallel in an orthographic camera, so its position does not matter.
        const Vector3 sight = camera.isOrthographic ? ahead : point.position - eye;
        const Vector3 side = Normalized(glm::cross(sight, after - before)) * (point.width * 0.5f);
        for (const float edge : {-1.0f, 1.0f}) {
            mesh.positions.push_back(point.position + side * edge);
            mesh.uvs[0].push_back({point.part, edge * 0.5f + 0.5f});
            mesh.colors.push_back(point.color);
        }
        if (i == 0) continue;
        const auto corner = static_cast<std::uint32_t>(i) * 2;
        // For i = 1, `corner` is 2 and the triangles are 0, 1, 3 and 3, 2, 0.
        mesh.indices.insert(mesh.indices.end(), {corner - 2, corner - 1, corner + 1, corner + 1, corner, corner - 2});
    }
    mesh.parts.push_back({0, static_cast<int>(mesh.indices.size())});
}

}    // namespace engine
