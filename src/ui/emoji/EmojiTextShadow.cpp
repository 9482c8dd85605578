/*
 * Draws a shadow by doubling the vertices of a text mesh: the copies are moved and painted, and
 * the index list is rebuilt so that the copies of letters come before the originals.
 */
#include "ui/emoji/EmojiTextShadow.h"

#include "engine/base/ListPool.h"
#include "engine/object/Describe.h"
#include "ui/emoji/EmojiText.h"

namespace client {

void EmojiTextShadow::Describe() {
    Description<EmojiTextShadow>("EmojiTextShadow")
        .Base<BaseMeshEffect>()
        .Stored("m_EffectColor", &EmojiTextShadow::effectColor)
        .Field("m_EffectDistance", &EmojiTextShadow::effectDistance, &EmojiTextShadow::SetEffectDistance)
        .Stored("m_UseGraphicAlpha", &EmojiTextShadow::isUsingGraphicAlpha);
}

void EmojiTextShadow::SetEffectDistance(Vector2 value) {
    effectDistance = glm::clamp(value, Vector2(-600.0f), Vector2(600.0f));
    MarkVerticesDirty();
}

void EmojiTextShadow::ModifyMesh(MeshBuilder& mesh) {
    if (!IsActiveAndEnabled() || !owner.GetComponent<EmojiText>()) return;
    const auto letters = ListPool<std::uint32_t>::CopyOf(mesh.indices);
    const int count = mesh.GetVertexCount();
    // The original vertices stay where they are, so the copy of vertex i gets the number count +
    // i.
    mesh.indices.clear();
    for (int i = 0; i < count; ++i) {
        UIVertex vertex = mesh.GetVertex(i);
        vertex.position += Vector3(effectDistance, 0);
        Paint(vertex, effectColor, isUsingGraphicAlpha);
        mesh.AddVertex(vertex);
    }
    // The shadows are drawn first.
    for (const std::uint32_t index : letters) {
        // Emojis are told by a positive x in the second uv set. Of 8 vertices, a letter's index 5
        // becomes 13.
        const bool isEmoji = index < mesh.uvs[1].size() && mesh.uvs[1][index].x > 0;
        if (!isEmoji) mesh.indices.push_back(index + static_cast<std::uint32_t>(count));
    }
    mesh.indices.insert(mesh.indices.end(), letters.begin(), letters.end());
}

}    // namespace client
