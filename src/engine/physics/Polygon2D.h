#pragma once

#include <vector>

#include "engine/base/Maths.h"
#include "engine/object/Component.h"

namespace engine {

/// A polygon in the x-y plane of its object. Rays pass through it.
class Polygon2D final : public Component {
public:
    static void Describe();

    std::vector<Vector2> points;    // in the object's space, in order along the border

    /// Whether a point of the world lies inside the area, at any distance in front of it or behind it. Where the area overlaps
    /// itself, it has a hole.
    bool Contains(Vector3 worldPoint) const;
    /// Whether two areas overlap, seen along the world's z axis.
    bool Overlaps(const Polygon2D& other) const;

    /// All enabled areas, in no particular order. The list changes when an area is enabled or disabled.
    static const std::vector<Polygon2D*>& All();
    void OnEnabled() override;
    void OnDisabled() override;
};

}    // namespace engine
