/*
 * Keeps a world radius for the ray test: `Fit` computes and stores it, and `CastInside` reads it,
 * so `Fit` has to run first.
 */
#include "engine/physics/SphereCollider.h"

#include <algorithm>
#include <cmath>

#include "engine/object/Describe.h"

namespace engine {

void SphereCollider::Describe() {
    Description<SphereCollider>("SphereCollider")
        .Base<ConvexCollider>()
        .Field("radius", &SphereCollider::radius, Changing(&SphereCollider::radius));
}

Vector3 SphereCollider::Fit(Vector3 scale) {
    // A negative radius counts as positive.
    size = std::abs(radius) * std::max({scale.x, scale.y, scale.z});
    return Vector3(size);
}

std::optional<Collider::Hit> SphereCollider::CastInside(Vector3 start, Vector3 way) const { return CastAtBall(start, way, size); }

}    // namespace engine
