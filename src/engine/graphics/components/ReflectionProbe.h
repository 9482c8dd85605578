#pragma once

#include "engine/graphics/resources/Texture.h"
#include "engine/object/Component.h"

namespace engine {

/// Says what shines back from surfaces in a box around it. The engine only keeps it: pipelines give it to their shaders.
class ReflectionProbe final : public Component {
public:
    static void Describe();

    Ref<Texture> cubeMap;
    int importance = 1;
    float intensity = 1;
    float blendDistance = 1;
    Vector3 size{10, 10, 10}, center;
};

}    // namespace engine
