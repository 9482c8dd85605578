#include "engine/physics/Polygon2D.h"

#include "engine/object/Describe.h"
#include "engine/object/Transform.h"

namespace engine {

void Polygon2D::Describe() { Description<Polygon2D>("Polygon2D").Base<Component>().Field("points", &Polygon2D::points); }

bool Polygon2D::Contains(Vector3 worldPoint) const {
    const Vector2 point(GetTransform().InverseTransformPoint(worldPoint));
    // Inside, a line to the right crosses the border an odd number of times.
    bool isInside = false;
    for (std::size_t i = 0; i < points.size(); ++i) {
        const Vector2 a = points[i], b = points[(i + 1) % points.size()];
        if ((a.y > point.y) != (b.y > point.y) && point.x < a.x + (b.x - a.x) * (point.y - a.y) / (b.y - a.y))
            isInside = !isInside;
    }
    return isInside;
}

}    // namespace engine
