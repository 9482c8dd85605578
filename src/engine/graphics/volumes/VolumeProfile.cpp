/*
 * Describes the stored fields of profiles and their components, and defines JSON null as the mark
 * of a parameter without an override.
 */
#include "engine/graphics/volumes/VolumeProfile.h"

#include "engine/object/Describe.h"
#include "engine/object/Json.h"

namespace engine {

// Only null is silent: 0 and false are overrides.
bool VolumeParameterType::IsSaid(const Json& json) { return !json.is_null(); }
void VolumeParameterType::SaySilent(Json& json) { json = nullptr; }

void VolumeComponent::Describe() { Description<VolumeComponent>("VolumeComponent").Stored("active", &VolumeComponent::active); }

void VolumeProfile::Describe() {
    Description<VolumeProfile>("VolumeProfile").Base<Object>().Stored("components", &VolumeProfile::components);
}

}    // namespace engine
