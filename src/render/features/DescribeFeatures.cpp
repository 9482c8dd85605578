#include "render/features/DescribeFeatures.h"

#include "render/features/FeaturesSettings.h"
#include "render/features/SrpFeaturesProfile.h"

namespace client {

void DescribeFeatures() {
    BaseFeatureSetting::Describe();
    FeaturesSettings::Describe();
    SrpFeaturesComponent::Describe();
    SrpFeaturesProfile::Describe();
}

}    // namespace client
