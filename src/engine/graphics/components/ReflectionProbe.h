#pragma once

#include "engine/graphics/resources/Texture.h"
#include "engine/object/Component.h"

namespace engine {

/// Says what shines back from surfaces in a box around it, which stands upright however its object is turned. A shader that is
/// drawn with REFLECTION_ON gets it as "_ReflectionMap" and "_ReflectionIntensity".
class ReflectionProbe final : public Component {
public:
    static void Describe();

    Ref<Texture> cubeMap;
    int importance = 1;
    float intensity = 1;
    float blendDistance = 1;
    Vector3 size{10, 10, 10}, center;

    /// The most important one whose box holds a point; null when there is none.
    static const ReflectionProbe* FindAt(Vector3 point);
    void OnEnabled() override;
    void OnDisabled() override;
};

}    // namespace engine
