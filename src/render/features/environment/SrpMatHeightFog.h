#pragma once

#include "engine/object/Component.h"
#include "render/features/environment/HeightFog.h"

namespace client {

/// Lays mist over the low places of a scene while it is enabled, where the feature profile lists it.
class SrpMatHeightFog final : public Component, public HeightFog {
public:
    static void Describe();

    Color heightColor = white;
    float fogDensity = 1;
    float heightStart = 212.5f, heightEnd = 360.9f;    // it is full up to the one height, and gone at the other
    float depthStart = 50, depthEnd = 473.13f;         // the distances from which on it is seen, and full
    // Powers with which it grows: below its top, with the distance, and both together.
    float heightRate = 1.8f, depthRate = 2.36f, fogRate = 0.5f;

    /// After a change of the values above.
    using HeightFog::SetDirt;

    void OnEnabled() override { TurnOn(false); }
    void OnDisabled() override { TurnOff(); }
    std::string_view GetFeatureType() const override { return "SrpEngine.Feature.SrpMatHeightFog"; }

private:
    Values GetValues() const override;
};

}    // namespace client
