/*
 * Registers the skybox component with its base class and its material.
 */
#include "engine/graphics/components/Skybox.h"

#include "engine/object/Describe.h"

namespace engine {

void Skybox::Describe() { Description<Skybox>("Skybox").Base<Component>().Field("material", &Skybox::material); }

}    // namespace engine
