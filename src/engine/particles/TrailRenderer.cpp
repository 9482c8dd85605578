/*
 * Records where the object has been and draws a ribbon through these points. OnLateFrame ages,
 * removes and adds points once a frame, GetDrawnMesh calculates the bounds from them, and
 * PrepareMesh writes the ribbon for a given camera.
 */
#include "engine/particles/TrailRenderer.h"

#include <algorithm>

#include "engine/base/Clock.h"
#include "engine/base/ListPool.h"
#include "engine/graphics/components/Ribbon.h"
#include "engine/object/Describe.h"
#include "engine/object/FrameOrder.h"
#include "engine/object/Transform.h"

namespace engine {
namespace {

// When the list is full, the oldest point makes room for the new one.
constexpr std::size_t mostPoints = 2000;

}    // namespace

void TrailRenderer::Describe() {
    Description<TrailRenderer>("TrailRenderer")
        .Base<Renderer>()
        .FrameOrder(frameOrder::particles)
        .Stored("time", &TrailRenderer::time)
        .Stored("leastDistance", &TrailRenderer::leastDistance)
        .Stored("startWidth", &TrailRenderer::startWidth)
        .Stored("endWidth", &TrailRenderer::endWidth)
        .Stored("startColor", &TrailRenderer::startColor)
        .Stored("endColor", &TrailRenderer::endColor);
}

void TrailRenderer::OnLateFrame() {
    for (Point& point : points) point.age += Clock::FrameTime();
    // Survivors are younger than `time`, which keeps the part in PrepareMesh below 1. The negated
    // comparison also removes points if `time` is not a number.
    std::erase_if(points, [&](const Point& point) { return !(point.age < time); });
    const Vector3 position = GetTransform().GetPosition();
    // Keep moving the last point until it is far enough from the one before.
    const std::size_t count = points.size();
    // With a least distance of 0.1, a last point 0.06 from the one before is replaced by the
    // current position; at 0.12 it stays and a new one follows.
    if (count > 1 && !(glm::distance(points[count - 1].position, points[count - 2].position) >= leastDistance))
        points.pop_back();
    else if (count >= mostPoints)
        points.erase(points.begin());
    points.push_back({position});
}

void TrailRenderer::OnDisabled() {
    Renderer::OnDisabled();
    // Otherwise the ribbon would join the old path to wherever the object is enabled next.
    Clear();
}

Mesh* TrailRenderer::GetDrawnMesh() {
    if (points.size() < 2) return nullptr;
    if (!ribbon) ribbon = MakeAsset<Mesh>();
    ribbon->name = "Trail";
    ribbon->bounds = {points.front().position, {}};
    for (const Point& point : points) ribbon->bounds.Include(point.position);
    ribbon->bounds.extents += Vector3(std::max(startWidth, endWidth) * 0.5f);
    return ribbon.Get();
}

Mesh* TrailRenderer::PrepareMesh(const Camera& camera) {
    Mesh* mesh = GetDrawnMesh();
    if (!mesh) return nullptr;
    // Kept and restored below, so that writing the ribbon can't alter the bounds.
    const Bounds bounds = mesh->bounds;
    auto way = ListPool<RibbonPoint>::Get();
    for (const Point& point : points) {
        // 0 at the object, near 1 at the far end: at age 1 of 5 seconds, part is 0.2, and a width
        // going from 1 to 0 is 0.8.
        const float part = point.age / time;
        way.push_back({point.position, part, Lerp(startWidth, endWidth, part), Color::Mix(startColor, endColor, part)});
    }
    WriteRibbon(*mesh, camera, way);
    mesh->bounds = bounds;
    return mesh;
}

}    // namespace engine
