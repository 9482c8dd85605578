#pragma once

#include <vector>

#include "engine/base/Maths.h"
#include "engine/object/Component.h"

namespace engine {

/// An area with corners, flat on its object. Rays pass through it.
class Polygon2D final : public Component {
public:
    static void Describe();

    std::vector<Vector2> points;    // in its own space, one way round

    /// Whether a point of the world lies inside, in front of it or behind. Where the area overlaps itself it has a hole.
    bool Contains(Vector3 worldPoint) const;
    /// Whether two areas share a place, seen along the world's z axis.
    bool Overlaps(const Polygon2D& other) const;

    /// Those that are on, in no order. The list is good until one is switched.
    static const std::vector<Polygon2D*>& All();
    void OnEnabled() override;
    void OnDisabled() override;
};

}    // namespace engine
