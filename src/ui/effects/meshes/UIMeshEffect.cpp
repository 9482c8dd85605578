/*
 * Frames the work of the mesh effects: it unpacks the mesh into a list of triangles, lets the
 * derived class change that, and writes it back if the result is usable. The functions after it
 * are tools for the Modify methods.
 */
#include "ui/effects/meshes/UIMeshEffect.h"

#include <algorithm>

#include "engine/object/Describe.h"

namespace client {
namespace {

/// Far outside of any screen, and still finite after a canvas has scaled it.
constexpr float farthest = 1e9f;

bool HasPlace(const UIVertex& vertex) {
    const auto isNear = [](float value) { return std::abs(value) < farthest; };    // false for NaN, too
    return isNear(vertex.position.x) && isNear(vertex.position.y) && isNear(vertex.position.z) && isNear(vertex.uv1.x) &&
           isNear(vertex.uv1.y);
}

}    // namespace

void UIMeshEffect::Describe() { Description<UIMeshEffect>("Zolten.UIMeshEffect").Base<BaseMeshEffect>(); }

void UIMeshEffect::ModifyMesh(MeshBuilder& mesh) {
    if (!IsActiveAndEnabled() || mesh.IsEmpty()) return;
    auto verts = UIVertexListPool::Get();
    mesh.GetTriangles(verts);
    // The mesh is replaced as a whole or not at all: one vertex out of range discards the changes
    // to all the others.
    if (Modify(verts) && std::all_of(verts.begin(), verts.end(), HasPlace)) mesh.SetTriangles(verts);
}

Rectangle BoundsOf(std::span<const UIVertex> verts) {
    if (verts.empty()) return {};
    Vector2 low(verts.front().position), high = low;
    for (const UIVertex& vertex : verts) {
        low = glm::min(low, Vector2(vertex.position));
        high = glm::max(high, Vector2(vertex.position));
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

float PartOfWay(float point, float start, float length) { return length != 0 ? (point - start) / length : 0; }

// With six vertices and a start of 0, vertices 0 to 5 become the layer and 6 to 11 the copy, so a
// further layer starts at 6.
std::span<UIVertex> AddLayer(std::vector<UIVertex>& verts, std::size_t start, const Color& color, bool useGraphicAlpha) {
    const std::size_t end = verts.size();
    // Copying from a vector to its own end needs the room beforehand, since a reallocation would
    // invalidate the source. The returned span, too, holds only until the vector next reallocates.
    verts.reserve(end + (end - start));
    std::copy(verts.begin() + static_cast<std::ptrdiff_t>(start), verts.begin() + static_cast<std::ptrdiff_t>(end),
              std::back_inserter(verts));
    const std::span<UIVertex> layer(verts.data() + start, end - start);
    for (UIVertex& vertex : layer) Paint(vertex, color, useGraphicAlpha);
    return layer;
}

}    // namespace client
