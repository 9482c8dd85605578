#pragma once

#include <unordered_map>

#include "core/Client.h"
#include "engine/graphics/shading/Material.h"

namespace client {

/// How a second colour is combined with the first.
enum class ColorModeEnum : std::int32_t { Blend, Additive, Screen };

/// All settings of the shader "UI/Effect" for a graphic.
struct UIEffectMaterialKey {
    static void Describe();

    float BlurDistance = 0;    // pixels of the texture; 0 is off
    Ref<Texture> OverlayTexture;
    ColorModeEnum OverlayColorMode = ColorModeEnum::Blend;
    float OverlaySpeed = 0;    // texture widths a second; 0 or less: no movement
    bool EnableInnerBevel = false;
    Color HighlightColor = clear;
    ColorModeEnum HighlightColorMode = ColorModeEnum::Blend;
    Color ShadowColor = clear;
    ColorModeEnum ShadowColorMode = ColorModeEnum::Blend;
    Vector2 HighlightOffset{0.0f};
    std::int32_t GrayScale = 0;    // 0 to 255

    /// Null if no effect is enabled, or if the shader is missing.
    Ref<Material> CreateMaterial() const;
    std::size_t GetHashCode() const;
    /// Colours and the offset are compared with a tolerance for rounding errors.
    friend bool operator==(const UIEffectMaterialKey& a, const UIEffectMaterialKey& b);
};

/// Shares one material among graphics with the same effects, so that a canvas draws them in one draw call.
///     Ref<Material> material = UIEffectMaterials::Get(key);    // counted: give it back with `Free`
class UIEffectMaterials {
public:
    class MaterialRef {
    public:
        explicit MaterialRef(Ref<Material> material) : material(std::move(material)) {}
        const Ref<Material>& GetMaterial() const { return material; }
        int GetRefCount() const { return refcount; }
        void SetRefCount(int count) { refcount = count; }

    private:
        Ref<Material> material;
        int refcount = 1;
    };

    /// Null if the key enables no effect.
    static Ref<Material> Get(const UIEffectMaterialKey& key);
    /// Destroys the material when its last user has returned it.
    static void Free(const Ref<Material>& material);
    static std::size_t Count();

private:
    struct Lasting;
    static Lasting lasting;
};

}    // namespace client
