/*
 * Keeps a point outside or inside a sphere or capsule that follows its object's transform.
 * `Collide` finds the nearest point of the shape's axis in world space and, if the distance breaks
 * the bound, shifts the particle along the line from there to the surface. It changes no state of
 * its own.
 */
#include "actors/swaychain/SwaychainCollider.h"

#include "engine/object/Describe.h"
#include "engine/object/Transform.h"

namespace client {

void SwaychainCollider::Describe() {
    DescribeEnum<Direction>("SwaychainCollider.Direction", {{"X", Direction::X}, {"Y", Direction::Y}, {"Z", Direction::Z}});
    DescribeEnum<Bound>("SwaychainCollider.Bound", {{"Outside", Bound::Outside}, {"Inside", Bound::Inside}});
    Description<SwaychainCollider>("SwaychainCollider")
        .Base<Component>()
        .Field("m_Center", &SwaychainCollider::m_Center)
        .Field("m_Radius", &SwaychainCollider::m_Radius)
        .Field("m_Height", &SwaychainCollider::m_Height)
        .Stored("m_Direction", &SwaychainCollider::m_Direction)
        .Stored("m_Bound", &SwaychainCollider::m_Bound);
}

void SwaychainCollider::Collide(Vector3& particlePosition, float particleRadius) const {
    const float radius = std::max(m_Radius, 0.0f);
    const float distance = radius * std::abs(GetTransform().GetWorldScale().x) + particleRadius;
    // Half the axis without the caps: height 2 and radius 0.5 give 0.5. At 0 or below, the shape
    // stays a sphere around `m_Center`.
    const float halfLength = std::max(m_Height, 0.0f) / 2 - radius;
    const Matrix4& place = GetTransform().GetLocalToWorld();

    // The nearest point of the capsule's axis, or the centre of a sphere.
    Vector3 nearest = TransformPoint(place, m_Center);
    if (halfLength > 0) {
        Vector3 along;
        along[static_cast<int>(m_Direction)] = halfLength;
        const Vector3 start = TransformPoint(place, m_Center - along), axis = TransformPoint(place, m_Center + along) - start;
        // `length` is squared, so `part / length` is the fraction along the axis; clamping it
        // makes the ends round.
        const float length = glm::dot(axis, axis), part = glm::dot(particlePosition - start, axis);
        nearest = start + axis * (length > 0 ? Clamp01(part / length) : 0.0f);
    }
    const Vector3 way = particlePosition - nearest;
    const float square = glm::dot(way, way);
    // A particle exactly on the axis has no direction to be pushed in; `square > 0` leaves it
    // there and avoids dividing by 0.
    if (m_Bound == Bound::Outside ? square > 0 && square < distance * distance : square > distance * distance)
        particlePosition = nearest + way * (distance / std::sqrt(square));
}

}    // namespace client
