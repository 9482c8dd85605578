/*
 * Draws a sprite in the world through a mesh that it keeps between frames. GetDrawnMesh rebuilds
 * it only when the sprite, the color or a flip differs from the last build, and PrepareMesh also
 * puts the texture into the property block.
 */
#include "engine/ui/graphics/SpriteRenderer.h"

#include "engine/object/Describe.h"
#include "engine/ui/graphics/Graphic.h"

namespace engine {

void SpriteRenderer::Describe() {
    Description<SpriteRenderer>("SpriteRenderer")
        .Base<Renderer>()
        .Field("sprite", &SpriteRenderer::sprite)
        .Field("color", &SpriteRenderer::color)
        .Field("flipX", &SpriteRenderer::isFlippedX)
        .Field("flipY", &SpriteRenderer::isFlippedY);
}

void SpriteRenderer::OnEnabled() {
    // A material that was set before is kept.
    if (materials.empty()) SetMaterial(Graphic::DefaultMaterial());
    Renderer::OnEnabled();
}

Mesh* SpriteRenderer::GetDrawnMesh() {
    if (!sprite || !sprite->texture) return nullptr;
    const Look look{sprite, color, isFlippedX, isFlippedY};
    if (mesh && look == drawn) return mesh.Get();
    drawn = look;
    if (!mesh) mesh = MakeAsset<Mesh>();
    mesh->Clear();
    // Vertices are relative to the pivot, so a change of sign mirrors around it: flipped in x,
    // (0.5, 1) becomes (-0.5, 1).
    const Vector3 flip(isFlippedX ? -1 : 1, isFlippedY ? -1 : 1, 1);
    for (const Vector2& corner : sprite->GetVertices()) mesh->positions.push_back(Vector3(corner, 0) * flip);
    mesh->uvs[0] = sprite->GetUvs();
    // One color for each vertex, so the positions have to be complete by now.
    mesh->colors.assign(mesh->positions.size(), color);
    const std::vector<int> triangles = sprite->GetTriangles();
    mesh->SetIndices(std::vector<std::uint32_t>(triangles.begin(), triangles.end()));
    mesh->MarkChanged();
    return mesh.Get();
}

Mesh* SpriteRenderer::PrepareMesh(const Camera&) {
    Mesh* const drawnMesh = GetDrawnMesh();
    if (!drawnMesh) return nullptr;
    // Keep the values that other code has set.
    const PropertyBlock* values = GetPropertyBlock();
    // The block is copied and set again only if there is none yet or its texture is not that of
    // the sprite.
    if (!values || values->GetTexture("_MainTex") != sprite->texture) {
        PropertyBlock changed = values ? *values : PropertyBlock();
        changed.SetTexture("_MainTex", sprite->texture);
        SetPropertyBlock(&changed);
    }
    return drawnMesh;
}

}    // namespace engine
