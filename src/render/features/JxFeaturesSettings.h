#pragma once

#include "render/features/FeaturesSettings.h"

namespace client {

/// The features of the game that are registered by name.
struct FeaturesName {
    static constexpr const char* HightFog = "HightFog";
    static constexpr const char* SceneShadowProjector = "SceneShadowProjector";
    static constexpr const char* LensFare = "LensFare";
    static constexpr const char* WaterReflection = "WaterReflection";
    static constexpr const char* WaterDepth = "WaterDepth";
    static constexpr const char* VolumeLight = "VolumeLight";
    static constexpr const char* MirrorReflection = "MirrorReflection";
};

struct HightFogSetting : BaseFeatureSetting {};
struct LensFare : BaseFeatureSetting {};
struct SceneShadowProjectorSetting : BaseFeatureSetting {
    RtDimensionSize rtSize = RtDimensionSize::Percent50;
};
struct VolumeLightSetting : BaseFeatureSetting {
    RtDimensionSize rtSize = RtDimensionSize::Percent50;
};
struct WaterReflectionSetting : BaseFeatureSetting {
    RtDimensionSize reflectionSize = RtDimensionSize::Percent50, grabSize = RtDimensionSize::Percent50;
};
struct MirrorReflectionSetting : BaseFeatureSetting {
    RtDimensionSize reflectionSize = RtDimensionSize::Percent50, grabSize = RtDimensionSize::Percent50;
};

/// Enables the game's named features for a quality level. Stored as the `featuresSetting` of its pipeline asset:
///     {"type": "JxFeaturesSettings", "lensFare": {"enable": true}}
class JxFeaturesSettings final : public FeaturesSettings {
public:
    static void Describe();

    HightFogSetting hightFog;
    SceneShadowProjectorSetting sceneShadowProjector;
    LensFare lensFare;
    WaterReflectionSetting waterReflection;
    BaseFeatureSetting waterDepth;
    VolumeLightSetting volumeLight;
    MirrorReflectionSetting mirrorReflection;

    void OnLoaded() override;
};

}    // namespace client
