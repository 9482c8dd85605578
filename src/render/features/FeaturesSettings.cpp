/*
 * Keeps a map from feature names to settings that are owned elsewhere, so a feature can be asked
 * for by name. A name that was not added counts as disabled.
 */
#include "render/features/FeaturesSettings.h"

#include "engine/object/Describe.h"

namespace client {

void BaseFeatureSetting::Describe() {
    Description<BaseFeatureSetting>("BaseFeatureSetting").Stored("enable", &BaseFeatureSetting::enable);
}

void FeaturesSettings::Describe() {
    Description<FeaturesSettings>("FeaturesSettings").Base<Object>().Stored("qualityLevel", &FeaturesSettings::qualityLevel);
}

void FeaturesSettings::AddFeatureSetting(const std::string& featureName, BaseFeatureSetting* featureSetting) {
    // Null never enters the map, so `IsQualityEnable` can dereference what it finds without a
    // check.
    if (!featureSetting) return;
    featureSetting->featureName = featureName;
    featureSettingDic[featureName] = featureSetting;
}

bool FeaturesSettings::IsQualityEnable(const std::string& featureName) const {
    const auto found = featureSettingDic.find(featureName);
    return found != featureSettingDic.end() && found->second->enable;
}

}    // namespace client
