#pragma once

#include <optional>

#include "engine/base/Curve.h"
#include "engine/graphics/resources/Texture.h"
#include "engine/graphics/shading/Material.h"
#include "engine/object/Component.h"

namespace client {

/// A sky of colours from below to above, with a sun, a moon and stars if you like. While it is enabled it is the scene's
/// own sky. It can go over to other colours:
///     sky:StartBlending(evening)
///     sky:UpdateBlending(part)    -- from 0 to 1, as often as you like
///     sky:StopBlending()          -- they are its own from now on
class Sky final : public Component {
public:
    static void Describe();

    enum class EnumTextureSize { _32x1 = 32, _64x1 = 64, _128x1 = 128, _256x1 = 256, _512x1 = 512, _1024x1 = 1024 };

    Ref<Shader> SkyboxShader;
    Gradient SkyGradient{.colors = {{0, {0.94f, 0.97f, 0.83f, 1}}, {1, {0.35f, 0.45f, 0.62f, 1}}}, .alphas = {{0, 1}, {1, 1}}};
    EnumTextureSize TextureSize = EnumTextureSize::_32x1;    // how finely the colours are told apart
    Color SunColor{0.51f, 0.32f, 0.03f, 1};                  // black: there is none
    float SunOffset = 0;
    Ref<Texture> MoonTex;
    float MoonRotX = 45, MoonRotY = 0;    // where it stands, in degrees
    float MoonSize = 0.8f;                // from 0 to 1
    float MoonAlpha = 0;                  // 0: there is none
    Ref<CubeMap> SpaceTex;                // the stars
    float SpaceRotX = 0, SpaceRotY = 0, SpaceRotZ = 0;
    float SpaceAlpha = 0;    // 0: there are none
    float Stretch = 16, Exposure = 1;

    void SetGradient(const Gradient& gradient);
    void StartBlending(const std::optional<Gradient>& gradient);    // none: a warning, and all stays as it is
    void UpdateBlending(float factor);
    void StopBlending();

    void OnFrame() override;
    void OnDisabled() override;

private:
    /// A column of colours, filled when they or its height have changed.
    struct Colors {
        Ref<Texture> texture;
        bool isDirty = true;
        const Ref<Texture>& Update(const Gradient& gradient, int height);
    };

    bool initMaterial();
    void updateMaterial();
    /// One of the two keywords is on.
    void Switch(Keyword on, Keyword off, bool isOn);
    bool IsBlending() const;    // and complains when it is not

    bool isBlending = false;
    float _blendFactor = 0;
    Gradient _blendGradient;
    Ref<Material> _material;
    Colors _tex0, _tex1;
};

}    // namespace client
