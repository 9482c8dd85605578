#pragma once

#include "core/Client.h"
#include "engine/base/Maths.h"
#include "engine/object/Component.h"

namespace client {

/// A ball or capsule on a bone, which hair and skirts don't enter, or don't leave.
class SwaychainCollider final : public Component {
public:
    static void Describe();

    enum class Direction { X, Y, Z };
    enum class Bound { Outside, Inside };

    Vector3 m_Center;
    float m_Radius = 0.5f;
    float m_Height = 0;    // with both ends; a ball unless it is more than twice the radius
    Direction m_Direction = Direction::X;
    Bound m_Bound = Bound::Outside;

    /// Moves a ball in the world out of it, or back into it.
    void Collide(Vector3& particlePosition, float particleRadius) const;
};

}    // namespace client
