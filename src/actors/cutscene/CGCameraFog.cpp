/*
 * Registers the fog's settings by name; enabling the component begins the fog with their values,
 * and disabling it ends it.
 */
#include "actors/cutscene/CGCameraFog.h"

#include "engine/object/Describe.h"

namespace client {

void CGCameraFog::Describe() {
    Description<CGCameraFog>("CGCameraFog")
        .Base<Component>()
        .Field("color", &CGCameraFog::color)
        .Field("mode", &CGCameraFog::mode)
        .Field("start", &CGCameraFog::start)
        .Field("end", &CGCameraFog::end);
}

}    // namespace client
