#pragma once

#include <optional>

#include "core/Client.h"
#include "engine/base/Curve.h"
#include "engine/graphics/resources/Texture.h"
#include "engine/graphics/shading/Material.h"
#include "engine/object/Component.h"

namespace client {

/// A sky with a vertical colour gradient, and optionally a sun, a moon and stars. While enabled, it is the scene's sky. It can
/// blend to another gradient:
///     sky:StartBlending(evening)
///     sky:UpdateBlending(part)    -- from 0 to 1, any number of times
///     sky:StopBlending()          -- keeps the new colours
class Sky final : public Component {
public:
    static void Describe();

    enum class EnumTextureSize { _32x1 = 32, _64x1 = 64, _128x1 = 128, _256x1 = 256, _512x1 = 512, _1024x1 = 1024 };

    Ref<Shader> SkyboxShader;
    Gradient SkyGradient{.colors = {{0, {0.94f, 0.97f, 0.83f, 1}}, {1, {0.35f, 0.45f, 0.62f, 1}}}, .alphas = {{0, 1}, {1, 1}}};
    EnumTextureSize TextureSize = EnumTextureSize::_32x1;    // how many colours the gradient has
    Color SunColor{0.51f, 0.32f, 0.03f, 1};                  // black: no sun
    float SunOffset = 0;
    Ref<Texture> MoonTex;
    float MoonRotX = 45, MoonRotY = 0;    // position in degrees
    float MoonSize = 0.8f;                // from 0 to 1
    float MoonAlpha = 0;                  // 0: no moon
    Ref<CubeMap> SpaceTex;                // the stars
    float SpaceRotX = 0, SpaceRotY = 0, SpaceRotZ = 0;
    float SpaceAlpha = 0;    // 0: no stars
    float Stretch = 16, Exposure = 1;

    void SetGradient(const Gradient& gradient);
    void StartBlending(const std::optional<Gradient>& gradient);    // without a gradient it logs a warning and changes nothing
    void UpdateBlending(float factor);
    void StopBlending();

    void OnFrame() override;
    void OnDisabled() override;

private:
    /// A texture with one column of colours, updated when the colours or its height have changed.
    struct Colors {
        Ref<Texture> texture;
        bool isDirty = true;
        const Ref<Texture>& Update(const Gradient& gradient, int height);
    };

    bool initMaterial();
    void updateMaterial();
    /// Enables one of the two keywords and disables the other.
    void Switch(Keyword on, Keyword off, bool isOn);
    bool IsBlending() const;    // logs a warning if it is not

    bool isBlending = false;
    float _blendFactor = 0;
    Gradient _blendGradient;
    Ref<Material> _material;
    Ref<Material> replacedSky;    // returns when this one is disabled
    Colors _tex0, _tex1;
};

}    // namespace client
