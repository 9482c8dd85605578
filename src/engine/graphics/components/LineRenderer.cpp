#include "engine/graphics/components/LineRenderer.h"

#include <algorithm>

#include "engine/base/ItemAt.h"
#include "engine/graphics/components/Camera.h"
#include "engine/object/Describe.h"
#include "engine/object/Transform.h"

namespace engine {

void LineRenderer::Describe() {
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
    const Matrix4 toLocal = isInWorld ? GetTransform().GetWorldToLocal() : Matrix4(1.0f);
    ribbon->name = "Line";
    ribbon->bounds = {TransformPoint(toLocal, positions.front()), {}};
    for (const Vector3& position : positions) ribbon->bounds.Include(TransformPoint(toLocal, position));
    ribbon->bounds.extents += Vector3(std::max(startWidth, endWidth) * 0.5f);
    return ribbon.Get();
}

Mesh* LineRenderer::PrepareMesh(const Camera& camera) {
    Mesh* mesh = GetDrawnMesh();
    if (!mesh) return nullptr;
    const Bounds bounds = mesh->bounds;
    mesh->Clear();
    const Matrix4 toLocal = GetTransform().GetWorldToLocal();
    const Matrix4 toWorld = isInWorld ? Matrix4(1.0f) : GetTransform().GetLocalToWorld();
    const Vector3 eye = camera.GetTransform().GetPosition(), ahead = camera.GetTransform().GetForward();
    const std::size_t count = positions.size(), last = isLoop ? count : count - 1;
    for (std::size_t i = 0; i <= last; ++i) {
        const Vector3 before = positions[i > 0 ? i - 1 : isLoop ? count - 1 : 0];
        const Vector3 after = positions[isLoop ? (i + 1) % count : std::min(i + 1, last)];
        const Vector3 place = TransformPoint(toWorld, positions[i % count]);
        const Vector3 along = TransformVector(toWorld, after - before);
        const float part = static_cast<float>(i) / static_cast<float>(last);
        const Vector3 side = Normalized(glm::cross(camera.isOrthographic ? ahead : place - eye, along)) *
                             (Lerp(startWidth, endWidth, part) * 0.5f);
        for (const float edge : {-1.0f, 1.0f}) {
            mesh->positions.push_back(TransformPoint(toLocal, place + side * edge));
            mesh->uvs[0].push_back({part, edge * 0.5f + 0.5f});
            mesh->colors.push_back(Color::Mix(startColor, endColor, part));
        }
        if (i == 0) continue;
        const auto corner = static_cast<std::uint32_t>(i) * 2;
        mesh->indices.insert(mesh->indices.end(), {corner - 2, corner - 1, corner + 1, corner + 1, corner, corner - 2});
    }
    mesh->parts.push_back({0, static_cast<int>(mesh->indices.size())});
    mesh->bounds = bounds;
    mesh->MarkChanged(false);
    return mesh;
}

}    // namespace engine
