#pragma once

#include <unordered_map>

#include "core/Client.h"
#include "engine/graphics/shading/Material.h"

namespace client {

/// How a second colour goes onto the first.
enum class ColorModeEnum : std::int32_t { Blend, Additive, Screen };

/// All that "UI/Effect" is to do to a graphic.
struct UIEffectMaterialKey {
    static void Describe();

    float BlurDistance = 0;    // pixels of the texture; 0 is off
    Ref<Texture> OverlayTexture;
    ColorModeEnum OverlayColorMode = ColorModeEnum::Blend;
    float OverlaySpeed = 0;    // widths a second; 0 and less stands still
    bool EnableInnerBevel = false;
    Color HighlightColor = clear;
    ColorModeEnum HighlightColorMode = ColorModeEnum::Blend;
    Color ShadowColor = clear;
    ColorModeEnum ShadowColorMode = ColorModeEnum::Blend;
    Vector2 HighlightOffset{0.0f};
    std::int32_t GrayScale = 0;    // 0 to 255

    /// Null when it wants nothing, or there is no shader for it.
    Ref<Material> CreateMaterial() const;
    std::size_t GetHashCode() const;
    /// Colours and the offset may differ by their rounding.
    friend bool operator==(const UIEffectMaterialKey& a, const UIEffectMaterialKey& b);
};

/// Gives graphics that want the same effects the same material, so that a canvas draws them at once.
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

    /// Null when the key wants nothing.
    static Ref<Material> Get(const UIEffectMaterialKey& key);
    /// The last one to give it back destroys it.
    static void Free(const Ref<Material>& material);
    static std::size_t Count();

private:
    struct Lasting;
    static Lasting lasting;
};

}    // namespace client
