/*
 * Draws the line through one mesh of its own that is written again for the camera at hand.
 * `GetDrawnMesh` makes the mesh when first needed and sets just its name and bounds; `PrepareMesh`
 * calls it, then fills in the ribbon. Both bring the points into world space.
 */
#include "engine/graphics/components/LineRenderer.h"

#include <algorithm>

#include "engine/base/ItemAt.h"
#include "engine/base/ListPool.h"
#include "engine/graphics/components/Camera.h"
#include "engine/graphics/components/Ribbon.h"
#include "engine/object/Describe.h"
#include "engine/object/Transform.h"

namespace engine {

void LineRenderer::Describe() {
    // Scripts can't ask for a negative or huge number of points: -5 becomes 0.
    Description<LineRenderer>("LineRenderer")
        .Base<Renderer>()
        .Field("positions", &LineRenderer::positions)
        .Field("isInWorld", &LineRenderer::isInWorld)
        .Field("isLoop", &LineRenderer::isLoop)
        .Field("startWidth", &LineRenderer::startWidth)
        .Field("endWidth", &LineRenderer::endWidth)
        .Field("startColor", &LineRenderer::startColor)
        .Field("endColor", &LineRenderer::endColor)
        .Property(
            "positionCount", [](LineRenderer& self) { return static_cast<int>(self.positions.size()); },
            [](LineRenderer& self, int count) { self.positions.resize(std::clamp(count, 0, 100000)); })
        .Method("GetPosition", [](LineRenderer& self, int index) { return ItemAt(self.positions, index); })
        .Method("SetPosition", [](LineRenderer& self, int index, Vector3 position) { ItemAt(self.positions, index) = position; });
}

Mesh* LineRenderer::GetDrawnMesh() {
    if (positions.size() < 2) return nullptr;
    if (!ribbon) ribbon = MakeAsset<Mesh>();
    const Matrix4 toWorld = isInWorld ? Matrix4(1.0f) : GetTransform().GetLocalToWorld();
    ribbon->name = "Line";
    // Starts as an empty box at the first point; one at the origin would stretch the bounds of
    // distant lines.
    ribbon->bounds = {TransformPoint(toWorld, positions.front()), {}};
    for (const Vector3& position : positions) ribbon->bounds.Include(TransformPoint(toWorld, position));
    // The ribbon may turn any way, so half the greater width is added on all axes. Widths of 1 and
    // 3 add 1.5.
    ribbon->bounds.extents += Vector3(std::max(startWidth, endWidth) * 0.5f);
    return ribbon.Get();
}

Mesh* LineRenderer::PrepareMesh(const Camera& camera) {
    Mesh* mesh = GetDrawnMesh();
    if (!mesh) return nullptr;
    // Put back after `WriteRibbon`, so the bounds don't depend on the camera.
    const Bounds bounds = mesh->bounds;
    const Matrix4 toWorld = isInWorld ? Matrix4(1.0f) : GetTransform().GetLocalToWorld();
    auto points = ListPool<RibbonPoint>::Get();
    // A loop ends on its first point again: three points give i = 0 to 3, and 3 % 3 is 0. `last`
    // is at least 1, as shorter lines have returned above, so the division below is valid.
    const std::size_t count = positions.size(), last = isLoop ? count : count - 1;
    for (std::size_t i = 0; i <= last; ++i) {
        const float part = static_cast<float>(i) / static_cast<float>(last);
        points.push_back({TransformPoint(toWorld, positions[i % count]), part, Lerp(startWidth, endWidth, part),
                          Color::Mix(startColor, endColor, part)});
    }
    WriteRibbon(*mesh, camera, points, isLoop);
    mesh->bounds = bounds;
    return mesh;
}

}    // namespace engine
