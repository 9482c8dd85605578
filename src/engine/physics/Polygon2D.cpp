#include "engine/physics/Polygon2D.h"

#include <algorithm>

#include "engine/base/ListPool.h"
#include "engine/object/Describe.h"
#include "engine/object/Transform.h"

namespace engine {
namespace {

/// The enabled areas. The list is never destroyed, as areas may outlive static objects at the end of the program.
std::vector<Polygon2D*>& areas = *new std::vector<Polygon2D*>;

using Corners = std::vector<Vector2>;

/// Calls `visit` with both ends of each side until it returns true.
template <class Visit>
bool AnySide(const Corners& corners, Visit visit) {
    for (std::size_t i = 0; i < corners.size(); ++i)
        if (visit(corners[i], corners[(i + 1) % corners.size()])) return true;
    return false;
}

bool IsInside(const Corners& corners, Vector2 point) {
    // From a point inside, a line to the right crosses the border an odd number of times.
    bool isInside = false;
    AnySide(corners, [&](Vector2 a, Vector2 b) {
        if ((a.y > point.y) != (b.y > point.y) && point.x < a.x + (b.x - a.x) * (point.y - a.y) / (b.y - a.y))
            isInside = !isInside;
        return false;
    });
    return isInside;
}

bool IsLeft(Vector2 a, Vector2 b, Vector2 point) { return (b.x - a.x) * (point.y - a.y) > (b.y - a.y) * (point.x - a.x); }
bool DoCross(Vector2 a, Vector2 b, Vector2 c, Vector2 d) {
    return IsLeft(a, b, c) != IsLeft(a, b, d) && IsLeft(c, d, a) != IsLeft(c, d, b);
}

/// Puts the corners in counter-clockwise order. `DoCross` handles sides that lie on each other only if both areas have the same
/// order.
void MakeCounterClockwise(Corners& corners) {
    float area = 0;
    AnySide(corners, [&](Vector2 a, Vector2 b) {
        const Vector2 toA = a - corners[0], toB = b - corners[0];
        area += toA.x * toB.y - toA.y * toB.x;
        return false;
    });
    if (area < 0) std::reverse(corners.begin(), corners.end());
}

}    // namespace

void Polygon2D::Describe() { Description<Polygon2D>("Polygon2D").Base<Component>().Field("points", &Polygon2D::points); }

bool Polygon2D::Contains(Vector3 worldPoint) const {
    return IsInside(points, Vector2(GetTransform().InverseTransformPoint(worldPoint)));
}

bool Polygon2D::Overlaps(const Polygon2D& other) const {
    if (points.empty() || other.points.empty()) return false;
    auto own = ListPool<Vector2>::Get(), others = ListPool<Vector2>::Get();
    for (const Vector2& point : points) own.emplace_back(GetTransform().TransformPoint({point, 0}));
    for (const Vector2& point : other.points) others.emplace_back(other.GetTransform().TransformPoint({point, 0}));
    MakeCounterClockwise(own);
    MakeCounterClockwise(others);
    const auto crossesOther = [&](Vector2 a, Vector2 b) {
        return AnySide(others, [&](Vector2 c, Vector2 d) { return DoCross(a, b, c, d); });
    };
    return AnySide(own, crossesOther) || IsInside(own, others[0]) || IsInside(others, own[0]);
}

const std::vector<Polygon2D*>& Polygon2D::All() { return areas; }
void Polygon2D::OnEnabled() { areas.push_back(this); }
void Polygon2D::OnDisabled() { std::erase(areas, this); }

}    // namespace engine
