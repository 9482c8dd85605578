#include "actors/world/TrailRendererController.h"

#include "engine/object/Describe.h"

namespace client {

void TrailRendererController::Describe() { Description<TrailRendererController>("TrailRendererController").Base<Component>(); }

}    // namespace client
