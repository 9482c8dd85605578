/*
 * Searches the components in two ways: by exact class to get a feature's settings, and by the
 * feature's full name to learn whether it may run. In both, the first match in list order wins.
 * Both also dereference each element unchecked, so `OnLoaded` has to remove null entries before
 * the first search.
 */
#include "render/features/SrpFeaturesProfile.h"

#include <algorithm>

#include "engine/object/Describe.h"

namespace client {

void SrpFeaturesComponent::Describe() {
    Description<SrpFeaturesComponent>("SrpEngine.Components.Control.SrpFeaturesComponent")
        .Stored("active", &SrpFeaturesComponent::active)
        .Stored("typeFeatureFullName", &SrpFeaturesComponent::typeFeatureFullName)
        .Stored("displayName", &SrpFeaturesComponent::displayName);
}

void SrpFeaturesProfile::Describe() {
    DescribeEnum<SrpQualityLevel>("SrpQualityLevel", {{"Perfect", SrpQualityLevel::Perfect},
                                                      {"Good", SrpQualityLevel::Good},
                                                      {"Normal", SrpQualityLevel::Normal},
                                                      {"Low", SrpQualityLevel::Low}});
    Description<SrpFeaturesProfile>("SrpEngine.Components.Control.SrpFeaturesProfile")
        .Base<Object>()
        .Stored("qualityLevel", &SrpFeaturesProfile::qualityLevel)
        .Stored("components", &SrpFeaturesProfile::components);
}

SrpFeaturesComponent* SrpFeaturesProfile::Find(const TypeInfo& type) const {
    // Compares addresses, so a component of a derived class with its own `GetRecordType` does not
    // match its base. `GetCom` relies on this for its static cast.
    for (const auto& component : components)
        if (&component->GetRecordType() == &type) return component.get();
    return nullptr;
}

bool SrpFeaturesProfile::IsQualityEnable(std::string_view featureType) {
    if (const auto known = qualityEnableDic.find(featureType); known != qualityEnableDic.end()) return known->second;
    const auto component = std::find_if(components.begin(), components.end(),
                                        [&](const auto& each) { return each->typeFeatureFullName == featureType; });
    // An inactive first match gives false, even if a later component with the same name is active.
    const bool isEnabled = component != components.end() && (*component)->active;
    // A missing component is remembered as false, so adding one later needs `OnValidate` as well.
    qualityEnableDic.emplace(featureType, isEnabled);
    return isEnabled;
}

void SrpFeaturesProfile::OnLoaded() { std::erase(components, nullptr); }

}    // namespace client
