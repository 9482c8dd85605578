#pragma once

#include "engine/base/Color.h"
#include "engine/object/Component.h"

namespace engine {

enum class LightType { Spot, Directional, Point };
enum class ShadowMode { Off, Hard, Soft };
enum class LightBaking { Realtime, Mixed, Baked };

/// Shines along its object's forward axis, or around it.
class Light final : public Component {
public:
    static void Describe();

    LightType type = LightType::Directional;
    Color color = white;
    float intensity = 1;
    float range = 10;
    float spotAngle = 30;    // full angle of the cone
    ShadowMode shadows = ShadowMode::Off;
    float shadowStrength = 1;
    float shadowNearPlane = 0.2f;
    std::uint32_t renderingLayers = 1;
    LayerMask layers;    // the objects that it lights
    LightBaking baking = LightBaking::Realtime;
    bool isSubtractive = false;    // of mixed baking

    Color GetFinalColor() const;    // with the intensity, opacity untouched

    static const std::vector<Light*>& All();    // those that shine
    void OnEnabled() override;
    void OnDisabled() override;
};

}    // namespace engine
