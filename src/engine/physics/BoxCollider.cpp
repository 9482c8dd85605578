/*
 * Tests rays against a box in its own space, using the half size that Fit stores when the collider
 * is placed.
 */
#include "engine/physics/BoxCollider.h"

#include <algorithm>
#include <cmath>

#include "engine/object/Describe.h"

namespace engine {

void BoxCollider::Describe() {
    Description<BoxCollider>("BoxCollider")
        .Base<ConvexCollider>()
        .Field("size", &BoxCollider::size, Changing(&BoxCollider::size));
}

Vector3 BoxCollider::Fit(Vector3 scale) { return half = glm::abs(size) * scale * 0.5f; }

std::optional<Collider::Hit> BoxCollider::CastInside(Vector3 start, Vector3 way) const {
    // The ray is inside the box once it is between all three pairs of opposite sides.
    float first = -1, last = 1;
    int axis = 0;
    for (int i = 0; i < 3; ++i) {
        if (way[i] == 0) {
            // Parallel to this pair of sides, the ray is either never between them or always.
            if (std::abs(start[i]) > half[i]) return std::nullopt;
            continue;
        }
        // The side through which the ray leaves. With half 1, start -3 and way 4, it enters at 0.5
        // and leaves at 1.
        const float side = std::copysign(half[i], way[i]);
        const float in = (-side - start[i]) / way[i];
        if (in > first) {
            first = in;
            axis = i;
        }
        last = std::min(last, (side - start[i]) / way[i]);
    }
    // Negative if the ray starts inside.
    if (first < 0 || first > last) return std::nullopt;
    Vector3 normal;
    normal[axis] = way[axis] > 0 ? -1.0f : 1.0f;
    return Hit{first, normal};
}

}    // namespace engine
