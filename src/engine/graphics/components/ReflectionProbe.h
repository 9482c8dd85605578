#pragma once

#include "engine/graphics/resources/Texture.h"
#include "engine/object/Component.h"

namespace engine {

/// The reflection that surfaces in a box around it show. The box stays upright however the object is turned. A shader that is
/// drawn with REFLECTION_ON gets the reflection as "_ReflectionMap" and "_ReflectionIntensity".
class ReflectionProbe final : public Component {
public:
    static void Describe();

    Ref<Texture> cubeMap;
    int importance = 1;
    float intensity = 1;
    float blendDistance = 1;
    Vector3 size{10, 10, 10}, center;

    /// The most important probe whose box contains a point, or null.
    static const ReflectionProbe* FindAt(Vector3 point);
    void OnEnabled() override;
    void OnDisabled() override;
};

}    // namespace engine
