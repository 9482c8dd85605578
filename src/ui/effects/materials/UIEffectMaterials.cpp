#include "ui/effects/materials/UIEffectMaterials.h"

#include "engine/base/Log.h"
#include "engine/graphics/resources/Texture.h"
#include "engine/object/Describe.h"

namespace client {
namespace {

using Key = UIEffectMaterialKey;

std::size_t HashOf(float value) { return std::hash<float>()(value); }
std::size_t HashOf(const Color& color) {
    return HashOf(color.r) ^ HashOf(color.g) << 2 ^ HashOf(color.b) >> 2 ^ HashOf(color.a) >> 1;
}
std::size_t HashOf(Vector2 vector) { return HashOf(vector.x) ^ HashOf(vector.y) << 2; }
std::size_t HashOf(ColorModeEnum mode) { return static_cast<std::size_t>(mode); }

// NaN equals itself here; otherwise a material could not be found again under its own key.
bool IsEqual(float a, float b) { return a == b || (std::isnan(a) && std::isnan(b)); }
bool IsClose(const Vector4& a, const Vector4& b) {
    const Vector4 way = a - b;
    return glm::dot(way, way) < 1e-10f || (IsEqual(a.x, b.x) && IsEqual(a.y, b.y) && IsEqual(a.z, b.z) && IsEqual(a.w, b.w));
}

Shader* FindShader() {
    Shader* shader = Shader::Find("UI/Effect");
    if (!shader) Log::Error("Can not found shader: 'UI/Effect'");
    return shader;
}

}    // namespace

struct UIEffectMaterials::Lasting {
    struct KeyHash {
        std::size_t operator()(const Key& key) const { return key.GetHashCode(); }
    };
    std::unordered_map<Key, MaterialRef, KeyHash> materials;
    std::unordered_map<ObjectId, Key> lookup;    // by material
};
UIEffectMaterials::Lasting UIEffectMaterials::lasting;

void UIEffectMaterialKey::Describe() {
    DescribeEnum<ColorModeEnum>(
        "Zolten.ColorModeEnum",
        {{"Blend", ColorModeEnum::Blend}, {"Additive", ColorModeEnum::Additive}, {"Screen", ColorModeEnum::Screen}});
    Description<Key>("Zolten.UIEffectMaterialKey")
        .Field("BlurDistance", &Key::BlurDistance)
        .Field("OverlayTexture", &Key::OverlayTexture)
        .Field("OverlayColorMode", &Key::OverlayColorMode)
        .Field("OverlaySpeed", &Key::OverlaySpeed)
        .Field("EnableInnerBevel", &Key::EnableInnerBevel)
        .Field("HighlightColor", &Key::HighlightColor)
        .Field("HighlightColorMode", &Key::HighlightColorMode)
        .Field("ShadowColor", &Key::ShadowColor)
        .Field("ShadowColorMode", &Key::ShadowColorMode)
        .Field("HighlightOffset", &Key::HighlightOffset)
        .Field("GrayScale", &Key::GrayScale);
}

bool operator==(const Key& a, const Key& b) {
    return IsEqual(a.BlurDistance, b.BlurDistance) && a.OverlayTexture.GetId() == b.OverlayTexture.GetId() &&
           a.OverlayColorMode == b.OverlayColorMode && IsEqual(a.OverlaySpeed, b.OverlaySpeed) &&
           a.EnableInnerBevel == b.EnableInnerBevel && IsClose(a.HighlightColor.ToVector(), b.HighlightColor.ToVector()) &&
           a.HighlightColorMode == b.HighlightColorMode && IsClose(a.ShadowColor.ToVector(), b.ShadowColor.ToVector()) &&
           a.ShadowColorMode == b.ShadowColorMode &&
           IsClose(Vector4(a.HighlightOffset, 0, 0), Vector4(b.HighlightOffset, 0, 0)) && a.GrayScale == b.GrayScale;
}

std::size_t Key::GetHashCode() const {
    std::size_t hash = HashOf(BlurDistance);
    const auto fold = [&](std::size_t field) { hash = hash * 397 ^ field; };
    if (OverlayTexture.GetId() != 0) fold(static_cast<std::size_t>(OverlayTexture.GetId()));
    fold(HashOf(OverlayColorMode));
    fold(HashOf(OverlaySpeed));
    fold(EnableInnerBevel);
    fold(HashOf(HighlightColor));
    fold(HashOf(HighlightColorMode));
    fold(HashOf(ShadowColor));
    fold(HashOf(ShadowColorMode));
    fold(HashOf(HighlightOffset));
    fold(static_cast<std::size_t>(GrayScale));
    return hash;
}

Ref<Material> Key::CreateMaterial() const {
    if (BlurDistance == 0 && !OverlayTexture && !EnableInnerBevel && GrayScale == 0) return nullptr;
    Shader* shader = FindShader();
    if (!shader) return nullptr;
    Ref<Material> material = Material::Create(shader);
    PropertySheet& properties = material->properties;
    if (BlurDistance > 0) {
        material->SetKeyword("UIEFFECT_BLUR", true);
        properties.SetFloat("_BlurDistance", BlurDistance);
    }
    if (OverlayTexture) {
        if (OverlaySpeed > 0) {
            material->SetKeyword("UIEFFECT_OVERLAY_ANIMATION", true);
            properties.SetFloat("_OverlaySpeed", OverlaySpeed);
        } else {
            material->SetKeyword("UIEFFECT_OVERLAY", true);
        }
        properties.SetTexture("_OverlayTex", OverlayTexture);
        properties.SetInt("_OverlayColorMode", static_cast<int>(OverlayColorMode));
    }
    if (EnableInnerBevel) {
        material->SetKeyword("UIEFFECT_INNER_BEVEL", true);
        properties.SetColor("_HighlightColor", HighlightColor);
        properties.SetInt("_HighlightColorMode", static_cast<int>(HighlightColorMode));
        properties.SetColor("_ShadowColor", ShadowColor);
        properties.SetInt("_ShadowColorMode", static_cast<int>(ShadowColorMode));
        properties.SetVector("_HighlightOffset", Vector4(HighlightOffset, 0, 0));
    }
    if (GrayScale >= 255) {
        material->SetKeyword("UIEFFECT_GRAYSCALE", true);
    } else if (GrayScale > 0) {
        material->SetKeyword("UIEFFECT_GRAYSCALE_LERP", true);
        properties.SetFloat("_GrayLerp", 1 - static_cast<float>(GrayScale) / 255);
    }
    return material;
}

Ref<Material> UIEffectMaterials::Get(const Key& key) {
    auto& [materials, lookup] = lasting;
    const auto known = materials.find(key);
    if (known != materials.end()) {
        MaterialRef& shared = known->second;
        const Ref<Material>& material = shared.GetMaterial();
        if (material) {
            if (!material->GetShader()) material->SetShader(FindShader());    // its bundle has been loaded again
            if (!material->GetShader()) return nullptr;
            shared.SetRefCount(shared.GetRefCount() + 1);
            return material;
        }
        lookup.erase(material.GetId());
        materials.erase(known);
    }
    Ref<Material> material = key.CreateMaterial();
    if (!material) return nullptr;
    materials.emplace(key, MaterialRef(material));
    lookup.emplace(material->GetId(), key);
    return material;
}

void UIEffectMaterials::Free(const Ref<Material>& material) {
    auto& [materials, lookup] = lasting;
    const auto key = lookup.find(material.GetId());
    if (key == lookup.end()) return Log::Error("Can not find the material key.");
    const auto shared = materials.find(key->second);
    if (shared == materials.end()) return Log::Error("Can not find the material reference.");
    shared->second.SetRefCount(shared->second.GetRefCount() - 1);
    if (shared->second.GetRefCount() >= 1) return;
    Destroy(material);
    materials.erase(shared);
    lookup.erase(key);
}

std::size_t UIEffectMaterials::Count() { return lasting.materials.size(); }

}    // namespace client
