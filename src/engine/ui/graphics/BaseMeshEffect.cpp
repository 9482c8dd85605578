/*
 * Changes the mesh of a graphic after it has been filled, here by drawing shifted, recoloured
 * copies under it. Setters store a value and mark the vertices dirty only if it differs; the
 * rebuild of the graphic then calls `ModifyMesh`, and both `Shadow` and `Outline` do their work in
 * `AddCopies`. The colour can come from `uiData`, so that is read before the colour is used or
 * set.
 */
#include "engine/ui/graphics/BaseMeshEffect.h"

#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace engine {

void BaseMeshEffect::Describe() {
    Description<BaseMeshEffect>("BaseMeshEffect")
        .Base<UIBehaviour>()
        .Needs<RectTransform>()
        .Stored("uiData", &BaseMeshEffect::uiData)
        .Stored("m_datareaded", &BaseMeshEffect::m_datareaded);
}

Graphic* BaseMeshEffect::GetGraphic() const { return owner.GetComponent<Graphic>(); }

void BaseMeshEffect::MarkVerticesDirty() {
    if (Graphic* graphic = GetGraphic()) graphic->MarkVerticesDirty();
}

void BaseMeshEffect::OnEnabled() {
    TryReadData();
    MarkVerticesDirty();
}

void Shadow::Describe() {
    Description<Shadow>("Shadow")
        .Base<BaseMeshEffect>()
        .Stored("effectColor", &Shadow::effectColor)
        .Property("effectColor", &Shadow::GetEffectColor, &Shadow::SetEffectColor)
        .Stored("effectColorIndex", &Shadow::effectColorIndex)
        .Field("effectDistance", &Shadow::effectDistance, &Shadow::SetEffectDistance)
        .Field("useGraphicAlpha", &Shadow::isUsingGraphicAlpha, &Shadow::SetUsingGraphicAlpha);
}

Color Shadow::GetEffectColor() {
    TryReadData();
    return effectColor;
}

// Reads the stored data first, or a later read would replace the new colour.
void Shadow::SetEffectColor(const Color& value) {
    TryReadData();
    if (effectColor == value) return;
    effectColor = value;
    MarkVerticesDirty();
}

void Shadow::SetEffectDistance(Vector2 value) {
    // Limited before the comparison, so setting 700 after 600 changes nothing.
    value = glm::clamp(value, Vector2(-600.0f), Vector2(600.0f));
    if (effectDistance == value) return;
    effectDistance = value;
    MarkVerticesDirty();
}

void Shadow::SetUsingGraphicAlpha(bool value) {
    if (std::exchange(isUsingGraphicAlpha, value) != value) MarkVerticesDirty();
}

// The setter calls `TryReadData` again, so that must not start a second read from here.
void Shadow::ReadData() { SetEffectColor(uiData->GetColor(effectColorIndex)); }

void Shadow::AddCopies(MeshBuilder& mesh, std::span<const Vector2> moves) {
    if (!IsActiveAndEnabled()) return;
    TryReadData();
    const int count = mesh.GetVertexCount();
    // The graphic itself is drawn last, so its triangles move behind those of the copies.
    const std::size_t indexCount = mesh.indices.size();
    // A quad with 4 vertices and 6 indices and 4 moves gives 30 indices: 0 to 23 for the copies,
    // 24 to 29 for the graphic. The copies' vertices start at 4, 8, 12 and 16. The size is set
    // once, because the iterators below must stay valid.
    mesh.indices.resize(indexCount * (moves.size() + 1));
    const auto own = mesh.indices.end() - static_cast<std::ptrdiff_t>(indexCount);
    std::copy_n(mesh.indices.begin(), indexCount, own);
    auto copied = mesh.indices.begin();
    for (const Vector2& move : moves) {
        const int first = mesh.GetVertexCount();
        for (int i = 0; i < count; ++i) {
            UIVertex vertex = mesh.GetVertex(i);
            vertex.position += Vector3(move, 0);
            Paint(vertex, effectColor, isUsingGraphicAlpha);
            mesh.AddVertex(vertex);
        }
        copied = std::transform(own, mesh.indices.end(), copied,
                                [&](std::uint32_t index) { return index + static_cast<std::uint32_t>(first); });
    }
}

void Shadow::ModifyMesh(MeshBuilder& mesh) {
    if (enabledShadow) AddCopies(mesh, std::array{effectDistance});
}

void Outline::Describe() { Description<Outline>("Outline").Base<Shadow>(); }

void Outline::ModifyMesh(MeshBuilder& mesh) {
    // `enabledShadow` has no effect here, as this goes straight to `AddCopies`.
    if (!enabledOutLine) return;
    const auto [x, y] = std::pair(effectDistance.x, effectDistance.y);
    // A distance of (1, -1) gives the four diagonals; its signs only change their order.
    AddCopies(mesh, std::array{Vector2(x, y), Vector2(x, -y), Vector2(-x, y), Vector2(-x, -y)});
}

}    // namespace engine
