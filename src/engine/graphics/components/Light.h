#pragma once

#include "engine/base/Color.h"
#include "engine/object/Component.h"

namespace engine {

enum class LightType { Spot, Directional, Point };
enum class ShadowMode { Off, Hard, Soft };
enum class LightBaking { Realtime, Mixed, Baked };

/// Shines along its object's forward axis; a point light shines in all directions.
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
    LayerMask layers;    // only objects on these layers are lit
    LightBaking baking = LightBaking::Realtime;
    bool isSubtractive = false;    // used with `LightBaking::Mixed`

    Color GetFinalColor() const;    // colour times intensity; the opacity is unchanged

    static const std::vector<Light*>& All();    // the enabled lights
    void OnEnabled() override;
    void OnDisabled() override;
};

}    // namespace engine
