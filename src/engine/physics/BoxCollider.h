#pragma once

#include "engine/physics/ConvexCollider.h"

namespace engine {

class BoxCollider final : public ConvexCollider {
public:
    static void Describe();

    Vector3 size{1, 1, 1};

private:
    Vector3 Fit(Vector3 scale) override;
    std::optional<Hit> CastInside(Vector3 start, Vector3 way) const override;

    Vector3 half;    // half the size in the world
};

}    // namespace engine
