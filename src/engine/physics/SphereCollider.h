#pragma once

#include "engine/physics/ConvexCollider.h"

namespace engine {

/// A ball. On an unevenly scaled object it stays round and uses the largest scale.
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
