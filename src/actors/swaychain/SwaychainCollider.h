#pragma once

#include "core/Client.h"
#include "engine/base/Maths.h"
#include "engine/object/Component.h"

namespace client {

/// A sphere or capsule on a bone that keeps hair and skirts outside, or inside.
class SwaychainCollider final : public Component {
public:
    static void Describe();

    enum class Direction { X, Y, Z };
    enum class Bound { Outside, Inside };

    Vector3 m_Center;
    float m_Radius = 0.5f;
    float m_Height = 0;    // with both caps; the shape is a sphere unless this is more than twice the radius
    Direction m_Direction = Direction::X;
    Bound m_Bound = Bound::Outside;

    /// Pushes a particle, given in world space, out of the collider or back into it.
    void Collide(Vector3& particlePosition, float particleRadius) const;
};

}    // namespace client
