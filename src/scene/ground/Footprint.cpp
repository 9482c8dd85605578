/*
 * Draws footprints as rectangles in one mesh of fixed size, used as a ring. `Initialize` has to
 * run first, as it creates and sizes the mesh. Each `AddFootprint` then overwrites the next place.
 * Nothing here removes a footprint when its time is over: the end is stored in its vertices for
 * the shader.
 */
#include "scene/ground/Footprint.h"

#include "engine/base/Clock.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace client {

void Footprint::Describe() {
    Description<Footprint>("Zolten.Footprint")
        .Base<Object>()
        .Stored("material", &Footprint::material)
        .Stored("uv1", &Footprint::uv1)
        .Stored("uv2", &Footprint::uv2)
        .Stored("uv3", &Footprint::uv3)
        .Stored("uv4", &Footprint::uv4)
        .Stored("size", &Footprint::size)
        .Stored("duration", &Footprint::duration)
        .Stored("fadeout", &Footprint::fadeout)
        .Stored("groundOffset", &Footprint::groundOffset);
}

void FootprintMesh::Describe() { Description<FootprintMesh>("Zolten.FootprintMesh").Base<Component>(); }

void FootprintMesh::Initialize(int maxCount, const Ref<Material>& material) {
    // With 0 places, `AddFootprint` returns early and so never divides by 0.
    maxFootprints = std::max(maxCount, 0);
    footprintIndex = 0;
    if (Renderer* const renderer = owner.GetComponent<Renderer>()) renderer->SetMaterial(material);
    if (!mesh) {
        // A new mesh instead of the filter's, which copies of the object share.
        mesh = MakeAsset<Mesh>();
        mesh->name = "Footprints Mesh";
        if (MeshFilter* const filter = owner.GetComponent<MeshFilter>()) filter->mesh = mesh;
    }
    const auto vertices = 4 * static_cast<std::size_t>(maxFootprints);
    // Another call of `Initialize` thus removes all footprints, even if the size is the same.
    mesh->Clear();
    mesh->positions.resize(vertices);
    mesh->normals.resize(vertices);
    mesh->uvs[0].resize(vertices);
    mesh->uvs[1].resize(vertices);
    // All indices are 0. Such triangles are not drawn.
    mesh->SetIndices(std::vector<std::uint32_t>(6 * static_cast<std::size_t>(maxFootprints)));
    mesh->MarkChanged();
}

// `fwd` and `rht` should have length 1, as they are multiplied by the footprint's size.
void FootprintMesh::AddFootprint(Vector3 pos, Vector3 fwd, Vector3 rht, const Footprint& footprint) {
    if (!mesh || maxFootprints == 0) return;
    // Place 2 has the vertices 8 to 11 and the indices 12 to 17.
    const int vertex = 4 * footprintIndex, index = 6 * footprintIndex;
    const Vector3 ahead = fwd * (footprint.size.y / 2), aside = rht * (footprint.size.x / 2);
    const Vector3 middle = pos + up * footprint.groundOffset;
    // Front left, front right, back left, back right, like the texture coordinates below.
    const Vector3 corners[] = {middle + ahead - aside, middle + ahead + aside, middle - ahead - aside, middle - ahead + aside};
    const Vector2 uvs[] = {footprint.uv1, footprint.uv2, footprint.uv3, footprint.uv4};
    // A footprint made at 10 s with a duration of 5 ends at 15.
    const Vector2 times{Clock::GameTime() + footprint.duration, footprint.fadeout};
    for (std::size_t i = 0, at = static_cast<std::size_t>(vertex); i < 4; i++, at++) {
        mesh->positions[at] = corners[i];
        mesh->normals[at] = up;
        mesh->uvs[0][at] = uvs[i];
        mesh->uvs[1][at] = times;
    }
    // Two triangles that share the edge from front right to back left.
    static constexpr int order[] = {0, 1, 2, 2, 1, 3};
    for (int i = 0; i < 6; i++)
        mesh->indices[static_cast<std::size_t>(index + i)] = static_cast<std::uint32_t>(vertex + order[i]);
    mesh->FindBounds();
    mesh->MarkRangeChanged({vertex, 4, index, 6});
    // With 64 places, 63 is followed by 0, which then holds the oldest footprint.
    footprintIndex = (footprintIndex + 1) % maxFootprints;
}

}    // namespace client
