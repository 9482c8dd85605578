#pragma once

#include "engine/physics/ConvexCollider.h"

namespace engine {

/// A cylinder with half a ball at each end.
class CapsuleCollider final : public ConvexCollider {
public:
    static void Describe();

    float radius = 0.5f;
    float height = 2;     // over all; a ball when it is below twice the radius
    int direction = 1;    // the axis along which it stands: 0 x, 1 y, 2 z

private:
    Vector3 Fit(Vector3 scale) override;
    std::optional<Hit> CastInside(Vector3 start, Vector3 way) const override;

    // In the world: the radius, half of the way between the two balls, and the axis they lie on.
    float size = 0, reach = 0;
    int axis = 1;
};

}    // namespace engine
