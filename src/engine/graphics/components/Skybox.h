#pragma once

#include "engine/graphics/shading/Material.h"
#include "engine/object/Component.h"

namespace engine {

/// The sky of the camera on its object, in place of the scene's.
class Skybox final : public Component {
public:
    static void Describe();
    Ref<Material> material;    // none: the scene's
};

}    // namespace engine
