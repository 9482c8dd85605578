#pragma once

#include "engine/physics/ConvexCollider.h"

namespace engine {

/// Stays round on an object that is scaled unevenly, and takes its largest scale.
class SphereCollider final : public ConvexCollider {
public:
    static void Describe();

    float radius = 0.5f;

private:
    Vector3 Fit(Vector3 scale) override;
    std::optional<Hit> CastInside(Vector3 start, Vector3 way) const override;

    float size = 0;    // the radius in the world
};

}    // namespace engine
