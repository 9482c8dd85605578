/*
 * Treats a capsule as a cylinder between two balls and reduces both to CastAtBall. Fit must have
 * run before CastInside, as it sets the axis and the sizes in the world.
 */
#include "engine/physics/CapsuleCollider.h"

#include <algorithm>
#include <cmath>

#include "engine/object/Describe.h"

namespace engine {

void CapsuleCollider::Describe() {
    Description<CapsuleCollider>("CapsuleCollider")
        .Base<ConvexCollider>()
        .Field("radius", &CapsuleCollider::radius, Changing(&CapsuleCollider::radius))
        .Field("height", &CapsuleCollider::height, Changing(&CapsuleCollider::height))
        .Field("direction", &CapsuleCollider::direction, Changing(&CapsuleCollider::direction));
}

Vector3 CapsuleCollider::Fit(Vector3 scale) {
    axis = std::clamp(direction, 0, 2);
    // The larger scale across the axis counts, so the cross-section stays round. Radius 0.5 and
    // height 2 at scale 1 give size 0.5 and reach 0.5.
    size = std::abs(radius) * std::max(scale[(axis + 1) % 3], scale[(axis + 2) % 3]);
    reach = std::max(0.0f, std::abs(height) * scale[axis] / 2 - size);
    Vector3 half(size);
    half[axis] += reach;
    return half;
}

std::optional<Collider::Hit> CapsuleCollider::CastInside(Vector3 start, Vector3 way) const {
    Vector3 middle;    // the point of the capsule's axis nearest to the start
    middle[axis] = std::clamp(start[axis], -reach, reach);
    if (glm::distance(start, middle) <= size) return std::nullopt;

    // The side of the cylinder: without the coordinate along the axis, it is a ball.
    Vector3 flatStart = start, flatWay = way;
    flatStart[axis] = flatWay[axis] = 0;
    // A hit beyond the reach lies on the endless cylinder but not on the capsule, so the balls
    // decide. They also decide for a way along the axis, which has no flat part.
    if (const auto side = CastAtBall(flatStart, flatWay, size); side && std::abs(start[axis] + way[axis] * side->part) <= reach)
        return side;

    std::optional<Hit> nearest;
    for (const float end : {-reach, reach}) {
        Vector3 ball;
        ball[axis] = end;
        const auto hit = CastAtBall(start - ball, way, size);
        if (hit && (!nearest || hit->part < nearest->part)) nearest = hit;
    }
    return nearest;
}

}    // namespace engine
