#include "render/features/DescribeFeatures.h"

#include "render/features/FeaturesSettings.h"
#include "render/features/SrpFeaturesProfile.h"
#include "render/features/environment/SrpMatHeightFogSetting.h"

namespace client {

void DescribeFeatures() {
    BaseFeatureSetting::Describe();
    FeaturesSettings::Describe();
    SrpFeaturesComponent::Describe();
    SrpMatHeightFogSetting::Describe();
    SrpFeaturesProfile::Describe();
}

}    // namespace client
