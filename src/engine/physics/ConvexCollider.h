#pragma once

#include "engine/physics/Collider.h"

namespace engine {

/// The common part of boxes, spheres and capsules. Rays are tested exactly, and cheaply, in the space of the shape: its center is
/// the origin and its axes are those of the object, but lengths are those of the world.
class ConvexCollider : public Collider {
public:
    static void Describe();

    Vector3 center;

protected:
    /// Calculates the shape's size from the object's scale, and returns half the size of its bounds.
    virtual Vector3 Fit(Vector3 scale) = 0;
    /// `Cast` in the space of the shape. `way` leads from the start to the end.
    virtual std::optional<Hit> CastInside(Vector3 start, Vector3 way) const = 0;

    static std::optional<Hit> CastAtBall(Vector3 start, Vector3 way, float radius);

private:
    Bounds Place() override;
    std::optional<Hit> Cast(Vector3 from, Vector3 to) const override;

    Vector3 position;
    Quaternion rotation = noRotation;
};

}    // namespace engine
