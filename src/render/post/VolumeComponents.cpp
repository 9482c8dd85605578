/*
 * Registers the volume components and their enums by name, and holds two small checks on whether
 * settings have any effect. `DescribeVolumeComponents` pairs each text name with a member or
 * constant, which lets generic code reach the values without knowing the types. The text names are
 * independent of the C++ names, so renaming a member leaves its key unchanged.
 */
#include "render/post/VolumeComponents.h"

#include "engine/object/Describe.h"

namespace client {

bool ColorAdjustments::IsActive() const {
    // One value other than zero is enough, and negative ones count too: a contrast of -10 with the
    // rest at 0 makes it active.
    return postExposure.Get() != 0 || contrast.Get() != 0 || hueShift.Get() != 0 || saturation.Get() != 0;
}

// The texture is tested first, since its height can't be read through null. Only a height of
// exactly 32 passes, so a 16 or 64 pixel high table is turned down, as is a contribution of 0.
bool ColorLookup::ValidateLUT() const { return texture.Get() && texture.Get()->GetHeight() == 32 && contribution.Get() > 0; }

void DescribeVolumeComponents() {
    // Enum values are tied to names rather than numbers, so the constants can be reordered in C++
    // without touching these pairs. A new constant needs its own entry here.
    DescribeEnum<KernelSize>("KernelSize", {{"Small", KernelSize::Small},
                                            {"Medium", KernelSize::Medium},
                                            {"Large", KernelSize::Large},
                                            {"VeryLarge", KernelSize::VeryLarge}});
    DescribeEnum<DepthOfFieldMode>(
        "DepthOfFieldMode",
        {{"Off", DepthOfFieldMode::Off}, {"Gaussian", DepthOfFieldMode::Gaussian}, {"Kernels", DepthOfFieldMode::Kernels}});
    DescribeEnum<DistortionMode>("DistortionMode", {{"Off", DistortionMode::Off}, {"Wave", DistortionMode::Wave}});
    DescribeEnum<TonemappingMode>("TonemappingMode", {{"None", TonemappingMode::None}, {"Neutral", TonemappingMode::Neutral}});

    // The keys must stay exactly as spelled, `quaility` included. Values stored under the old
    // spelling would not be found under a corrected one.
    Description<AmbientOcclusion>("AmbientOcclusion")
        .Base<VolumeComponent>()
        .Stored("openSSAO", &AmbientOcclusion::openSSAO)
        .Stored("mode", &AmbientOcclusion::mode)
        .Stored("radius", &AmbientOcclusion::radius)
        .Stored("quaility", &AmbientOcclusion::quaility)
        .Stored("intensity", &AmbientOcclusion::intensity)
        .Stored("color", &AmbientOcclusion::color);
    // `BloomPost` reads these values from the blended stack, while `PostEffectBloom` switches the
    // component as a whole in the profile.
    Description<Bloom>("Bloom")
        .Base<VolumeComponent>()
        .Stored("threshold", &Bloom::threshold)
        .Stored("intensity", &Bloom::intensity)
        .Stored("scatter", &Bloom::scatter)
        .Stored("clamp", &Bloom::clamp)
        .Stored("tint", &Bloom::tint)
        .Stored("dirtTexture", &Bloom::dirtTexture)
        .Stored("dirtIntensity", &Bloom::dirtIntensity);
    Description<ColorAdjustments>("ColorAdjustments")
        .Base<VolumeComponent>()
        .Stored("postExposure", &ColorAdjustments::postExposure)
        .Stored("colorFilter", &ColorAdjustments::colorFilter)
        .Stored("hueShift", &ColorAdjustments::hueShift)
        .Stored("saturation", &ColorAdjustments::saturation)
        .Stored("contrast", &ColorAdjustments::contrast);
    // `ValidateLUT` needs both values: a table without contribution, or a contribution without a
    // table, fails.
    Description<ColorLookup>("ColorLookup")
        .Base<VolumeComponent>()
        .Stored("texture", &ColorLookup::texture)
        .Stored("contribution", &ColorLookup::contribution);
    Description<DepthOfField>("DepthOfField")
        .Base<VolumeComponent>()
        .Stored("mode", &DepthOfField::mode)
        .Stored("gaussianStart", &DepthOfField::gaussianStart)
        .Stored("gaussianEnd", &DepthOfField::gaussianEnd)
        .Stored("gaussianMaxRadius", &DepthOfField::gaussianMaxRadius)
        .Stored("focusDistance", &DepthOfField::focusDistance)
        .Stored("aperture", &DepthOfField::aperture)
        .Stored("focalLength", &DepthOfField::focalLength)
        .Stored("blurFactor", &DepthOfField::blurFactor)
        .Stored("kernelSize", &DepthOfField::kernelSize);
    // The keys need to be unique only within one component: `mode` also appears in three others
    // here, each time for a different member.
    Description<Distortion>("Distortion")
        .Base<VolumeComponent>()
        .Stored("mode", &Distortion::mode)
        .Stored("waveStrength", &Distortion::waveStrength)
        .Stored("totalFactor", &Distortion::totalFactor)
        .Stored("waveWith", &Distortion::waveWith);
    Description<Tonemapping>("Tonemapping")
        .Base<VolumeComponent>()
        .Stored("mode", &Tonemapping::mode)
        .Stored("factorA", &Tonemapping::factorA)
        .Stored("factorB", &Tonemapping::factorB)
        .Stored("factorC", &Tonemapping::factorC)
        .Stored("factorD", &Tonemapping::factorD)
        .Stored("factorE", &Tonemapping::factorE)
        .Stored("factorF", &Tonemapping::factorF)
        .Stored("whiteLevel", &Tonemapping::whiteLevel)
        .Stored("whiteClip", &Tonemapping::whiteClip);
    // This `tint` is separate from the one in `Bloom`, as each description points to the member of
    // its own type.
    Description<WhiteBalance>("WhiteBalance")
        .Base<VolumeComponent>()
        .Stored("temperature", &WhiteBalance::temperature)
        .Stored("tint", &WhiteBalance::tint);
}

}    // namespace client
