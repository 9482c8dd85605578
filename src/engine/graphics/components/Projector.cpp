/*
 * Registers the projector's material, the shape of its projection and the layers it ignores. The
 * quoted names are independent of the members, so a member can be renamed without changing what is
 * registered.
 */
#include "engine/graphics/components/Projector.h"

#include "engine/object/Describe.h"

namespace engine {

void Projector::Describe() {
    Description<Projector>("Projector")
        .Base<Component>()
        .Field("material", &Projector::material)
        .Field("nearPlane", &Projector::nearPlane)
        .Field("farPlane", &Projector::farPlane)
        .Field("fieldOfView", &Projector::fieldOfView)
        .Field("aspect", &Projector::aspect)
        .Field("isOrthographic", &Projector::isOrthographic)
        .Field("orthographicSize", &Projector::orthographicSize)
        .Stored("ignoredLayers", &Projector::ignoredLayers);
}

}    // namespace engine
