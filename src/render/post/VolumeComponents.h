/*
 * Holds the settings of eight post-processing effects as volume components, each a bundle of
 * parameters with a default and, for many numbers, a lower or an upper bound. `GetRecordType`
 * tells code that has just a `VolumeComponent` which concrete class it is dealing with. `IsActive`
 * is worked out from the current parameter values at each call and isn't cached, so its answer can
 * change whenever a parameter does. The components share no state with each other.
 */
#pragma once

#include "engine/graphics/volumes/VolumeProfile.h"
#include "render/settings/PipelineTypes.h"

// What volumes set for the finished picture. Only bloom is drawn; the others are just stored and blended.
namespace client {

enum class KernelSize { Small, Medium, Large, VeryLarge };
// `Off` comes first and is therefore 0, which is also what `DepthOfFieldMode{}` gives. The same
// holds for `DistortionMode`, and for `None` in `TonemappingMode`.
enum class DepthOfFieldMode { Off, Gaussian, Kernels };
enum class DistortionMode { Off, Wave };
enum class TonemappingMode { None, Neutral };

using RtDimensionSizeParameter = VolumeParameter<RtDimensionSize>;
using KernelSizeParameter = VolumeParameter<KernelSize>;
using DepthOfFieldModeParameter = VolumeParameter<DepthOfFieldMode>;
using DistortionModeParameter = VolumeParameter<DistortionMode>;
using TonemappingModeParameter = VolumeParameter<TonemappingMode>;

class AmbientOcclusion final : public VolumeComponent {
public:
    const TypeInfo& GetRecordType() const override { return TypeOf<AmbientOcclusion>(); }

    BoolParameter openSSAO;
    RtDimensionSizeParameter mode{RtDimensionSize::Full};
    FloatParameter radius{0.25f};
    IntParameter quaility{4, 1, 12};
    FloatParameter intensity{0.25f, 0, 1};
    ColorParameter color{Color{0, 0, 0, 1}};

    // The switch alone decides. With `openSSAO` on and `intensity` at 0 this is still true.
    bool IsActive() const { return openSSAO.Get(); }
};

/// Makes everything brighter than a threshold glow.
class Bloom final : public VolumeComponent {
public:
    const TypeInfo& GetRecordType() const override { return TypeOf<Bloom>(); }

    FloatParameter threshold{0.9f, 0};    // as a gamma value
    FloatParameter intensity{0, 0};
    FloatParameter scatter{0.7f, 0, 1};    // how far the glow reaches
    FloatParameter clamp{65472, 0};        // brighter pixels glow as if they had this brightness
    ColorParameter tint{Color{1, 1, 1, 1}};
    TextureParameter dirtTexture;    // dirt on the lens, visible where light falls on it
    FloatParameter dirtIntensity{0, 0};

    // The default intensity of 0 keeps bloom inactive until something raises it. `dirtIntensity`
    // isn't asked, so lens dirt without bloom doesn't activate the effect.
    bool IsActive() const { return intensity.Get() > 0; }
};

class ColorAdjustments final : public VolumeComponent {
public:
    const TypeInfo& GetRecordType() const override { return TypeOf<ColorAdjustments>(); }

    FloatParameter postExposure;
    ColorParameter colorFilter{Color{1, 1, 1, 1}};
    FloatParameter hueShift{0, -180, 180};
    FloatParameter saturation{0, -100, 100};
    FloatParameter contrast{0, -100, 100};

    bool IsActive() const;
};

class ColorLookup final : public VolumeComponent {
public:
    const TypeInfo& GetRecordType() const override { return TypeOf<ColorLookup>(); }

    // The strip is 32 * 32 = 1024 pixels wide and 32 high, room for 32 x 32 x 32 colors.
    TextureParameter texture;    // 32 tiles of 32 x 32 pixels in a row
    FloatParameter contribution{1, 0, 1};

    bool IsActive() const { return ValidateLUT(); }
    bool IsTileCompatible() const { return true; }
    bool ValidateLUT() const;
};

class DepthOfField final : public VolumeComponent {
public:
    const TypeInfo& GetRecordType() const override { return TypeOf<DepthOfField>(); }

    DepthOfFieldModeParameter mode;
    FloatParameter gaussianStart{10, 0};
    FloatParameter gaussianEnd{30, 0};
    FloatParameter gaussianMaxRadius{1, 0.5f, 1.5f};
    FloatParameter focusDistance{0.1f, 0.1f};
    FloatParameter aperture{1, 0.05f, 32};
    FloatParameter focalLength{1, 1, 300};
    FloatParameter blurFactor{0, 0, 3};
    KernelSizeParameter kernelSize{KernelSize::Medium};

    bool IsActive() const { return mode.Get() != DepthOfFieldMode::Off; }
};

class Distortion final : public VolumeComponent {
public:
    const TypeInfo& GetRecordType() const override { return TypeOf<Distortion>(); }

    DistortionModeParameter mode;
    FloatParameter waveStrength{1};
    FloatParameter totalFactor{20};
    FloatParameter waveWith{20};

    // Both conditions must hold. Since `waveStrength` starts at 1, the mode is normally what
    // decides; a strength of 0 or below counts as inactive even with the mode `Wave`.
    bool IsActive() const { return mode.Get() != DistortionMode::Off && waveStrength.Get() > 0; }
};

class Tonemapping final : public VolumeComponent {
public:
    const TypeInfo& GetRecordType() const override { return TypeOf<Tonemapping>(); }

    TonemappingModeParameter mode;
    FloatParameter factorA{0.2f, 0, 1};
    FloatParameter factorB{0.29f, 0, 1};
    FloatParameter factorC{0.24f, 0, 1};
    FloatParameter factorD{0.272f, 0, 1};
    FloatParameter factorE{0.02f, 0, 1};
    FloatParameter factorF{0.3f, 0, 1};
    FloatParameter whiteLevel{5.3f, 0, 20};
    FloatParameter whiteClip{1, 0, 5};

    // Depends on the mode alone; the factors and the white values have no say in it.
    bool IsActive() const { return mode.Get() != TonemappingMode::None; }
};

class WhiteBalance final : public VolumeComponent {
public:
    const TypeInfo& GetRecordType() const override { return TypeOf<WhiteBalance>(); }

    FloatParameter temperature{0, -100, 100};
    FloatParameter tint{0, -100, 100};

    // Either value is enough, and the sign doesn't matter: temperature -5 with tint 0 is active.
    // The comparison with 0 is exact, so a tiny remainder also counts as active.
    bool IsActive() const { return temperature.Get() != 0 || tint.Get() != 0; }
};

void DescribeVolumeComponents();

}    // namespace client
