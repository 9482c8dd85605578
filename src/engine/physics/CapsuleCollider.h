#pragma once

#include "engine/physics/ConvexCollider.h"

namespace engine {

/// A cylinder with half a ball at each end.
class CapsuleCollider final : public ConvexCollider {
public:
    static void Describe();

    float radius = 0.5f;
    float height = 2;     // of the whole capsule; it is a ball if this is less than twice the radius
    int direction = 1;    // the long axis: 0 x, 1 y, 2 z

private:
    Vector3 Fit(Vector3 scale) override;
    std::optional<Hit> CastInside(Vector3 start, Vector3 way) const override;

    // The radius in the world, half the distance between the centers of the two balls, and the axis on which they lie.
    float size = 0, reach = 0;
    int axis = 1;
};

}    // namespace engine
