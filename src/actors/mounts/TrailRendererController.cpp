/*
 * Registers a component type that adds no fields and no behaviour.
 */
#include "actors/mounts/TrailRendererController.h"

#include "engine/object/Describe.h"

namespace client {

void TrailRendererController::Describe() { Description<TrailRendererController>("TrailRendererController").Base<Component>(); }

}    // namespace client
