/*
 * Keeps a sky material installed in the render settings while the component is enabled and copies
 * the fields into it on each frame. Gradients are baked into one-column textures, which are
 * refilled when marked dirty or when their height changes. A blend holds its target gradient in a
 * second texture until StopBlending makes it the main one. Disabling puts the earlier sky back and
 * destroys the material.
 */
#include "render/features/environment/Sky.h"

#include "engine/graphics/RenderSettings.h"
#include "engine/object/Describe.h"

namespace client {

void Sky::Describe() {
    DescribeEnum<EnumTextureSize>("Sky.EnumTextureSize", {{"_32x1", EnumTextureSize::_32x1},
                                                          {"_64x1", EnumTextureSize::_64x1},
                                                          {"_128x1", EnumTextureSize::_128x1},
                                                          {"_256x1", EnumTextureSize::_256x1},
                                                          {"_512x1", EnumTextureSize::_512x1},
                                                          {"_1024x1", EnumTextureSize::_1024x1}});
    // SkyGradient is written through SetGradient, because a plain write to the field would not
    // mark the texture dirty and the old colours would stay.
    Description<Sky>("Sky")
        .Base<Component>()
        .Field("SkyboxShader", &Sky::SkyboxShader)
        .Field("SkyGradient", &Sky::SkyGradient, &Sky::SetGradient)
        .Stored("TextureSize", &Sky::TextureSize)
        .Field("SunColor", &Sky::SunColor)
        .Field("SunOffset", &Sky::SunOffset)
        .Field("MoonTex", &Sky::MoonTex)
        .Field("MoonRotX", &Sky::MoonRotX)
        .Field("MoonRotY", &Sky::MoonRotY)
        .Field("MoonSize", &Sky::MoonSize)
        .Field("MoonAlpha", &Sky::MoonAlpha)
        .Field("SpaceTex", &Sky::SpaceTex)
        .Field("SpaceRotX", &Sky::SpaceRotX)
        .Field("SpaceRotY", &Sky::SpaceRotY)
        .Field("SpaceRotZ", &Sky::SpaceRotZ)
        .Field("SpaceAlpha", &Sky::SpaceAlpha)
        .Field("Stretch", &Sky::Stretch)
        .Field("Exposure", &Sky::Exposure)
        .Method("SetGradient", &Sky::SetGradient)
        .Method("StartBlending", &Sky::StartBlending)
        .Method("UpdateBlending", &Sky::UpdateBlending)
        .Method("StopBlending", &Sky::StopBlending);
}

void Sky::SetGradient(const Gradient& gradient) {
    SkyGradient = gradient;
    _tex0.isDirty = true;
}

// Copies the target gradient and begins at factor 0, so the picture does not jump. A call during a
// blend replaces the target and starts over from SkyGradient.
void Sky::StartBlending(const std::optional<Gradient>& gradient) {
    if (!gradient) return Log::Warning("【渐变天空盒】Gradient为null");
    isBlending = true;
    _blendGradient = *gradient;
    _blendFactor = 0;
    _tex1.isDirty = true;
}

bool Sky::IsBlending() const {
    if (!isBlending) Log::Warning("【渐变天空盒】没有在blending状态");
    return isBlending;
}

// The factor is stored as given, without clamping. Outside a blend the call changes nothing and
// logs a warning.
void Sky::UpdateBlending(float factor) {
    if (IsBlending()) _blendFactor = factor;
}

void Sky::StopBlending() {
    if (!IsBlending()) return;
    // The target becomes the main gradient whatever the factor is: stopping at 0.4 jumps to the
    // full new colours.
    SetGradient(_blendGradient);
    isBlending = false;
}

// The material is made here on demand. Without a shader there is none, and the component turns
// itself off rather than warn on every frame.
void Sky::OnFrame() {
    if (initMaterial()) return updateMaterial();
    Log::Warning("【渐变天空盒】无法创建天空盒材质，天空盒已关闭");
    SetEnabled(false);
}

void Sky::OnDisabled() {
    Ref<Material>& shown = RenderSettings::Current().sky;
    // If something else has become the scene's sky in the meantime, it stays.
    if (shown == _material) shown = replacedSky;
    replacedSky = nullptr;
    DestroyNow(_material);
    _material = nullptr;
    _tex0.isDirty = _tex1.isDirty = true;
}

bool Sky::initMaterial() {
    // An existing material is kept, so a change of SkyboxShader takes effect after the component
    // has been disabled and enabled again.
    if (!_material && SkyboxShader) _material = Material::Create(SkyboxShader);
    Ref<Material>& shown = RenderSettings::Current().sky;
    // Runs on each frame, so a sky set by others is replaced again, and that newer sky is the one
    // that returns later.
    if (_material && shown != _material) replacedSky = std::exchange(shown, _material);
    return static_cast<bool>(_material);
}

void Sky::updateMaterial() {
    const int height = static_cast<int>(TextureSize);
    PropertySheet& properties = _material->properties;
    properties.SetTexture("_MainTex", _tex0.Update(SkyGradient, height));
    properties.SetFloat("_Stretch", Stretch);
    properties.SetFloat("_Exposure", Exposure);

    // Weighted brightness of the colour, without its alpha. The default colour gives about 0.34,
    // so the sun is shown; black gives 0.
    const bool hasSun = 0.299f * SunColor.r + 0.587f * SunColor.g + 0.114f * SunColor.b > 0;
    Switch("SUN_ON", "SUN_OFF", hasSun);
    if (hasSun) {
        properties.SetColor("_SunColor", SunColor);
        properties.SetFloat("_SunOffset", SunOffset);
    }
    const bool hasMoon = MoonAlpha > 0;
    Switch("MOON_ON", "MOON_OFF", hasMoon);
    if (hasMoon) {
        properties.SetTexture("_MoonTex", MoonTex);
        // The fourth component shrinks as the moon grows: MoonSize 0 gives 8, the default 0.8
        // gives 2, and 1 gives 0.5. Sizes outside 0 to 1 are clamped.
        properties.SetVector("_MoonDirSize", Vector4(FromEuler({MoonRotX, MoonRotY, 0}) * forward, 8 - 7.5f * Clamp01(MoonSize)));
        properties.SetFloat("_MoonAlpha", MoonAlpha);
    }
    const bool hasSpace = SpaceAlpha > 0;
    _material->SetKeyword("SPACE_ON", hasSpace);
    _material->SetKeyword("SPACE_OFF", false);
    if (hasSpace) {
        properties.SetTexture("_SpaceTex", SpaceTex);
        properties.SetMatrix("_SpaceTrans", glm::mat4_cast(FromEuler({SpaceRotX, SpaceRotY, SpaceRotZ})));
        properties.SetFloat("_SpaceAlpha", SpaceAlpha);
    }
    // The second texture is baked during a blend only, so a sky that does not blend has no cost
    // for it.
    _material->SetKeyword("BLEND_ON", isBlending);
    if (isBlending) {
        properties.SetTexture("_BlendTex", _tex1.Update(_blendGradient, height));
        properties.SetFloat("_BlendFactor", _blendFactor);
    }
}

void Sky::Switch(Keyword on, Keyword off, bool isOn) {
    _material->SetKeyword(on, isOn);
    _material->SetKeyword(off, !isOn);
}

const Ref<Texture>& Sky::Colors::Update(const Gradient& gradient, int height) {
    if (!texture || texture->GetHeight() != height) {
        texture = Texture::Create(1, height);
        // Clamping keeps filtering from mixing the top colour into the bottom edge and the other
        // way round.
        texture->wrap = TextureWrap::Clamp;
        isDirty = true;
    }
    if (std::exchange(isDirty, false)) {
        std::vector<Color32> pixels;
        // Dividing by height - 1 makes both ends of the gradient exact: with 32 pixels, pixel 0
        // takes the colour at 0 and pixel 31 the one at 1. The height must be above 1, which holds
        // for all values of EnumTextureSize.
        for (int i = 0; i < height; ++i) pixels.emplace_back(gradient.At(static_cast<float>(i) / static_cast<float>(height - 1)));
        texture->SetPixels(pixels);
    }
    return texture;
}

}    // namespace client
