#pragma once

#include "engine/object/Component.h"
#include "render/features/environment/HeightFog.h"

namespace client {

/// While enabled, shows mist in the low places of a scene, if the feature profile lists it.
class SrpMatHeightFog final : public Component, public HeightFog {
public:
    static void Describe();

    Color heightColor = white;
    float fogDensity = 1;
    float heightStart = 212.5f, heightEnd = 360.9f;    // full density up to `heightStart`, none from `heightEnd` on
    float depthStart = 50, depthEnd = 473.13f;         // distances at which the mist begins and is full
    // Exponents of the density: with the height, with the distance, and of both together.
    float heightRate = 1.8f, depthRate = 2.36f, fogRate = 0.5f;

    /// Call it after a change of the values above.
    using HeightFog::SetDirt;

    void OnEnabled() override { TurnOn(false); }
    void OnDisabled() override { TurnOff(); }
    std::string_view GetFeatureType() const override { return "SrpEngine.Feature.SrpMatHeightFog"; }

private:
    Values GetValues() const override;
};

}    // namespace client
