#pragma once

#include <map>
#include <string>

#include "engine/object/Object.h"
#include "render/settings/PipelineTypes.h"

namespace client {

/// Whether a named feature may run. Features with more settings derive from it.
struct BaseFeatureSetting {
    static void Describe();

    bool enable = false;
    std::string featureName;
};

/// The settings of all features that are registered by name. The game derives a class that holds them as fields, and adds them
/// when it is loaded:
///     void OnLoaded() override { AddFeatureSetting("LensFlare", &lensFlare); }
class FeaturesSettings : public Object {
public:
    static void Describe();

    SRPQualityLevel qualityLevel = SRPQualityLevel::Perfect;

    /// Replaces a setting with the same name. The setting must live as long as this object.
    void AddFeatureSetting(const std::string& featureName, BaseFeatureSetting* featureSetting);
    bool IsQualityEnable(const std::string& featureName) const;

private:
    std::map<std::string, BaseFeatureSetting*> featureSettingDic;
};

}    // namespace client
