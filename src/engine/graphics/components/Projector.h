#pragma once

#include "engine/graphics/shading/Material.h"
#include "engine/object/Component.h"

namespace engine {

/// Projects a material onto what is in front of it, like a slide. The engine only stores it; pipelines draw the projection.
class Projector final : public Component {
public:
    static void Describe();

    Ref<Material> material;
    float nearPlane = 0.1f, farPlane = 100;
    float fieldOfView = 60;    // vertical, degrees
    float aspect = 1;
    bool isOrthographic = false;
    float orthographicSize = 10;    // half the height
    LayerMask ignoredLayers{0};
};

}    // namespace engine
