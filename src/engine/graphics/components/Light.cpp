/*
 * Registers the settings of lights and keeps the enabled ones in a shared list, in the order in
 * which they were enabled. `OnEnabled` and `OnDisabled` maintain the list, and `All` hands it out
 * without copying it.
 */
#include "engine/graphics/components/Light.h"

#include <algorithm>

#include "engine/object/Describe.h"

namespace engine {
namespace {

// Never deleted, so a light that is disabled during exit can still remove itself.
std::vector<Light*>& EnabledLights() {
    static auto* const lights = new std::vector<Light*>;
    return *lights;
}

}    // namespace

void Light::Describe() {
    DescribeEnum<LightType>("LightType",
                            {{"Spot", LightType::Spot}, {"Directional", LightType::Directional}, {"Point", LightType::Point}});
    DescribeEnum<ShadowMode>("ShadowMode", {{"Off", ShadowMode::Off}, {"Hard", ShadowMode::Hard}, {"Soft", ShadowMode::Soft}});
    DescribeEnum<LightBaking>(
        "LightBaking", {{"Realtime", LightBaking::Realtime}, {"Mixed", LightBaking::Mixed}, {"Baked", LightBaking::Baked}});
    Description<Light>("Light")
        .Base<Component>()
        .Stored("kind", &Light::type)    // in files "type" already names the component
        .Variable("type", &Light::type)
        .Field("color", &Light::color)
        .Field("intensity", &Light::intensity)
        .Field("range", &Light::range)
        .Field("spotAngle", &Light::spotAngle)
        .Field("shadows", &Light::shadows)
        .Field("shadowStrength", &Light::shadowStrength)
        .Field("shadowNearPlane", &Light::shadowNearPlane)
        .Field("renderingLayers", &Light::renderingLayers)
        .Stored("layers", &Light::layers)
        .Field("baking", &Light::baking)
        .Field("isSubtractive", &Light::isSubtractive);
}

// Nothing is clamped: a red of 0.5 with an intensity of 4 gives 2.
Color Light::GetFinalColor() const { return {color.r * intensity, color.g * intensity, color.b * intensity, color.a}; }

// This is the live list, so enabling or disabling a light while looping over it can invalidate the
// loop's iterators. Code that does so has to loop over a copy.
const std::vector<Light*>& Light::All() { return EnabledLights(); }
void Light::OnEnabled() { EnabledLights().push_back(this); }
void Light::OnDisabled() { std::erase(EnabledLights(), this); }

}    // namespace engine
