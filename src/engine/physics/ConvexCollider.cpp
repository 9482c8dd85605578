/*
 * Places convex shapes in the world and moves rays into their space, where the derived class does
 * the actual test.
 */
#include "engine/physics/ConvexCollider.h"

#include <cmath>

#include "engine/object/Describe.h"

namespace engine {

void ConvexCollider::Describe() {
    Description<ConvexCollider>("ConvexCollider")
        .Base<Collider>()
        .Field("center", &ConvexCollider::center, Changing(&ConvexCollider::center));
}

Bounds ConvexCollider::Place() {
    const Transform& transform = GetTransform();
    position = transform.TransformPoint(center);
    rotation = transform.GetRotation();
    const Vector3 half = Fit(glm::abs(transform.GetWorldScale()));
    // Fit has already applied the scale, so the pose only turns and moves the box.
    return Bounds{{}, half}.Transformed(Pose(position, rotation, {1, 1, 1}));
}

std::optional<Collider::Hit> ConvexCollider::Cast(Vector3 from, Vector3 to) const {
    const Quaternion inwards = glm::conjugate(rotation);
    // Turning and moving keep proportions, so the part is valid in the world as it is; only the
    // normal must be turned back.
    auto hit = CastInside(inwards * (from - position), inwards * (to - from));
    if (hit) hit->normal = rotation * hit->normal;
    return hit;
}

std::optional<Collider::Hit> ConvexCollider::CastAtBall(Vector3 start, Vector3 way, float radius) {
    const float outside = glm::dot(start, start) - radius * radius;
    const float approach = -glm::dot(start, way);
    const float length = glm::dot(way, way);
    const float discriminant = approach * approach - length * outside;
    // Starts inside, doesn't approach, or passes by. A way of length zero ends here too, before
    // the division. For radius 1, start -3 and way 4 along x, part is (12 - 4) / 16 = 0.5.
    if (outside <= 0 || approach <= 0 || discriminant < 0) return std::nullopt;
    const float part = (approach - std::sqrt(discriminant)) / length;
    if (part > 1) return std::nullopt;
    return Hit{part, Normalized(start + way * part)};
}

}    // namespace engine
