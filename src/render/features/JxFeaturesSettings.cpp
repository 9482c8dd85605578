/*
 * Describes the stored form of the game's feature settings and registers them by name once they
 * are loaded. The map of the base class receives pointers to the fields, not copies, so a later
 * change of `enable` in a field shows at the next `IsQualityEnable`. A further feature needs a
 * name, a field, a `Stored` entry and a line in `OnLoaded`.
 */
#include "render/features/JxFeaturesSettings.h"

#include "engine/object/Describe.h"

namespace client {

void JxFeaturesSettings::Describe() {
    // Like `LensFare` below, it adds no field of its own, so only `enable` is stored.
    // `featureName` is not described, as `AddFeatureSetting` fills it in.
    Description<HightFogSetting>("HightFogSetting").Base<BaseFeatureSetting>();
    Description<LensFare>("LensFare").Base<BaseFeatureSetting>();
    Description<SceneShadowProjectorSetting>("SceneShadowProjectorSetting")
        .Base<BaseFeatureSetting>()
        .Stored("rtSize", &SceneShadowProjectorSetting::rtSize);
    Description<VolumeLightSetting>("VolumeLightSetting")
        .Base<BaseFeatureSetting>()
        .Stored("rtSize", &VolumeLightSetting::rtSize);
    Description<WaterReflectionSetting>("WaterReflectionSetting")
        .Base<BaseFeatureSetting>()
        .Stored("reflectionSize", &WaterReflectionSetting::reflectionSize)
        .Stored("grabSize", &WaterReflectionSetting::grabSize);
    Description<MirrorReflectionSetting>("MirrorReflectionSetting")
        .Base<BaseFeatureSetting>()
        .Stored("reflectionSize", &MirrorReflectionSetting::reflectionSize)
        .Stored("grabSize", &MirrorReflectionSetting::grabSize);
    Description<JxFeaturesSettings>("JxFeaturesSettings")
        .Base<FeaturesSettings>()
        .Stored("hightFog", &JxFeaturesSettings::hightFog)
        .Stored("sceneShadowProjector", &JxFeaturesSettings::sceneShadowProjector)
        .Stored("lensFare", &JxFeaturesSettings::lensFare)
        .Stored("waterReflection", &JxFeaturesSettings::waterReflection)
        .Stored("waterDepth", &JxFeaturesSettings::waterDepth)
        .Stored("volumeLight", &JxFeaturesSettings::volumeLight)
        .Stored("mirrorReflection", &JxFeaturesSettings::mirrorReflection);
}

// A setting left out here counts as disabled in `IsQualityEnable`, even if its stored `enable` is
// true.
void JxFeaturesSettings::OnLoaded() {
    AddFeatureSetting(FeaturesName::HightFog, &hightFog);
    AddFeatureSetting(FeaturesName::SceneShadowProjector, &sceneShadowProjector);
    AddFeatureSetting(FeaturesName::LensFare, &lensFare);
    AddFeatureSetting(FeaturesName::WaterReflection, &waterReflection);
    AddFeatureSetting(FeaturesName::WaterDepth, &waterDepth);
    AddFeatureSetting(FeaturesName::VolumeLight, &volumeLight);
    AddFeatureSetting(FeaturesName::MirrorReflection, &mirrorReflection);
}

}    // namespace client
