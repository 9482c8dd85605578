#include "ui/effects/materials/UIMaterialEffect.h"

#include "engine/base/ListPool.h"
#include "engine/object/Describe.h"
#include "ui/emoji/EmojiText.h"

namespace client {
namespace {

constexpr float farthestBlur = 255;

/// Moves a corner away from its neighbour by a number of texture pixels.
void Widen(UIVertex& corner, const UIVertex& old, const UIVertex& neighbour, float pixels, Vector2 textureSize) {
    const float way = glm::length((Vector2(old.uv0) - Vector2(neighbour.uv0)) * textureSize);
    if (way <= 0) return;
    corner.position += (old.position - neighbour.position) * (pixels / way);
    corner.uv0 += (old.uv0 - neighbour.uv0) * (pixels / way);
}

}    // namespace

void UIMaterialEffect::Describe() {
    Description<UIMaterialEffect>("Zolten.UIMaterialEffect")
        .Base<UIBehaviour>()
        .OnePerObject()
        .Stored("graphic", &UIMaterialEffect::graphic)
        .Stored("materialKey", &UIMaterialEffect::materialKey)
        .Property("MaterialKey", &UIMaterialEffect::GetMaterialKey, &UIMaterialEffect::SetMaterialKey)
        .Method("MarkDirty", &UIMaterialEffect::MarkDirty);
}

Graphic* UIMaterialEffect::GetGraphic() {
    if (!graphic) graphic = owner.GetComponent<Graphic>();
    return graphic.Get();
}

void UIMaterialEffect::SetMaterialKey(const UIEffectMaterialKey& key) {
    if (materialKey == key) return;
    MarkDirty();    // before the change, too: the old key may have changed the mesh
    materialKey = key;
    FreeMaterial();
    MarkDirty();
}

void UIMaterialEffect::MarkDirty() {
    if (!GetGraphic()) return;
    graphic->MarkMaterialDirty();
    if (materialKey.BlurDistance > 0 || materialKey.EnableInnerBevel) graphic->MarkVerticesDirty();
}

const Ref<Material>& UIMaterialEffect::TakeMaterial() {
    if (!material) material = UIEffectMaterials::Get(materialKey);
    return material;
}

void UIMaterialEffect::FreeMaterial() {
    if (material) UIEffectMaterials::Free(std::exchange(material, nullptr));
}

Ref<Material> UIMaterialEffect::AdjustMaterial(const Ref<Material>& baseMaterial) {
    if (!IsActiveAndEnabled() || !TakeMaterial()) return baseMaterial;
    // Masks and other modifiers before this one have adjusted the material that is replaced here. Apply them to the new one,
    // too.
    Ref<Material> adjusted = material;
    for (Component* component : owner.GetComponents()) {
        if (component == this) break;
        if (auto* modifier = As<MaterialModifier>(component)) adjusted = modifier->AdjustMaterial(adjusted);
    }
    return adjusted;
}

void UIMaterialEffect::ModifyMesh(MeshBuilder& mesh) {
    const float blur = Clamp01(materialKey.BlurDistance / farthestBlur) * farthestBlur;
    if (!IsActiveAndEnabled() || !GetGraphic() || mesh.IsEmpty() || !(blur > 0 || materialKey.EnableInnerBevel)) return;
    if (!TakeMaterial()) return;
    const auto* text = As<EmojiText>(graphic.Get());
    if (text && text->HasEmoji()) return;    // drawn with the emoji material, which has neither effect
    // "uv2" and "uv3" are the corners of the picture in the texture. The blur must not read neighbouring pictures of an atlas.
    const Ref<Texture> texture = graphic->GetMainTexture();
    if (!texture || texture->GetFormat() != TextureFormat::R8) {
        Vector2 low(1e9f), high(-1e9f);
        for (int i = 0; i < mesh.GetVertexCount(); ++i) {
            low = glm::min(low, Vector2(mesh.GetVertex(i).uv0));
            high = glm::max(high, Vector2(mesh.GetVertex(i).uv0));
        }
        mesh.uvs[2].assign(mesh.positions.size(), Vector4(low, 0, 0));
        mesh.uvs[3].assign(mesh.positions.size(), Vector4(high, 0, 0));
        return;
    }
    // Each letter is a picture cut to its visible pixels, so the blur needs extra room around it.
    const Vector2 textureSize(texture->GetWidth(), texture->GetHeight());
    auto verts = ListPool<UIVertex>::Get();
    mesh.GetTriangles(verts);
    for (std::size_t first = 0; first + 6 <= verts.size(); first += 6) {
        UIVertex* const corners[4] = {&verts[first], &verts[first + 1], &verts[first + 2], &verts[first + 4]};
        const UIVertex old[4] = {*corners[0], *corners[1], *corners[2], *corners[3]};
        const Vector4 low = glm::min(old[0].uv0, old[2].uv0), high = glm::max(old[0].uv0, old[2].uv0);
        for (int i = 0; i < 4; ++i) {
            Widen(*corners[i], old[i], old[(i + 1) % 4], blur, textureSize);
            Widen(*corners[i], old[i], old[(i + 3) % 4], blur, textureSize);
            corners[i]->uv2 = low;
            corners[i]->uv3 = high;
        }
        verts[first + 3] = *corners[2];
        verts[first + 5] = *corners[0];
    }
    mesh.SetTriangles(verts);
}

}    // namespace client
