/*
 * Finds where rays and screen points meet the planes of UI elements, and measures one rectangle in
 * the space of another. Screen functions first build a ray, through the camera or, without one,
 * along the depth axis, and then intersect it with the plane spanned by the x and y columns of the
 * element's world matrix. The bounds functions send the four local corners through a single matrix
 * and keep the lowest and highest x and y. Where a scale of 0 leaves no way back into a plane, the
 * result is empty.
 */
#include "engine/ui/RectUtility.h"

#include "engine/graphics/components/Camera.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace engine {
namespace {

/// Where a ray meets the plane of a rectangle. The plane exists even while the rectangle is scaled to 0.
std::optional<Vector3> HitPlane(const RectTransform& rect, const Ray& ray) {
    const Matrix4& matrix = rect.GetLocalToWorld();
    // The first two columns are the element's x and y axes in the world. Their cross product
    // vanishes as soon as one of them is scaled to 0, so the rotation then has to supply the
    // direction.
    Vector3 normal = glm::cross(Vector3(matrix[0]), Vector3(matrix[1]));
    if (normal == Vector3(0.0f)) normal = rect.GetForward();
    const float slope = glm::dot(normal, ray.direction);
    if (slope == 0) return std::nullopt;    // seen from the side
    const float distance = glm::dot(normal, Vector3(matrix[3]) - ray.origin) / slope;
    // A negative distance means that the plane lies behind the start of the ray, which counts as a
    // miss.
    return distance >= 0 ? std::optional(ray.At(distance)) : std::nullopt;
}

/// Where a ray meets the plane, in the rectangle's own units.
std::optional<Vector2> HitRectangle(const RectTransform& rect, const Ray& ray) {
    const std::optional<Vector3> point = HitPlane(rect, ray);
    if (!point) return std::nullopt;
    const Matrix4& matrix = rect.GetLocalToWorld();
    const Vector3 x(matrix[0]), y(matrix[1]), way = *point - Vector3(matrix[3]);
    // Solves for the two coordinates with dot products, so the axes may have any length and need
    // not be at right angles. With x = (2, 0, 0), y = (0, 4, 0) and way = (6, 4, 0), area is 64,
    // alongX 12 and alongY 16, which gives (3, 1).
    const float xx = glm::dot(x, x), yy = glm::dot(y, y), xy = glm::dot(x, y), area = xx * yy - xy * xy;
    if (area == 0) return std::nullopt;
    const float alongX = glm::dot(way, x), alongY = glm::dot(way, y);
    return Vector2(alongX * yy - alongY * xy, alongY * xx - alongX * xy) / area;
}

/// Converts from the space of an object to that of another one above it, or to the world if that is null.
Matrix4 PlaceBelow(const SceneObject* top, const SceneObject* object) {
    Matrix4 place(1.0f);
    // `top` must be the object itself, which gives the identity, or lie above it, or be null. Each
    // parent is multiplied from the left, so the innermost pose is applied first.
    for (; object != top; object = object->GetParent()) {
        const Transform& each = object->GetTransform();
        place = Pose(each.GetLocalPosition(), each.GetLocalRotation(), each.GetLocalScale()) * place;
    }
    return place;
}

std::optional<Matrix4> InvertPlane(Matrix4 matrix) {
    // Elements are flat, so a depth scale of 0 is as good as any.
    if (Vector3(matrix[2]) == Vector3(0)) matrix[2] = Vector4(glm::cross(Vector3(matrix[0]), Vector3(matrix[1])), 0);
    // With the cross product as third column, the determinant is the squared area between the x
    // and y axes. It is 0 exactly when the plane has collapsed to a line or a point.
    if (glm::determinant(matrix) == 0) return std::nullopt;
    return glm::inverse(matrix);
}

Rectangle BoundsAfter(const Matrix4& toTarget, const RectTransform& rect) {
    // Starts with low above high, so the first corner replaces both.
    Vector2 low(std::numeric_limits<float>::max()), high(std::numeric_limits<float>::lowest());
    for (const Vector3& corner : rect.GetLocalCorners()) {
        const Vector2 point(toTarget * Vector4(corner, 1));
        low = glm::min(low, point);
        high = glm::max(high, point);
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

struct RectTransformUtility {};

}    // namespace

std::optional<Matrix4> WorldToPlane(const Transform& transform) { return InvertPlane(transform.GetLocalToWorld()); }

Rectangle RectBounds(const RectTransform& rect, const Matrix4& worldToTarget) {
    return BoundsAfter(worldToTarget * rect.GetLocalToWorld(), rect);
}

std::optional<Rectangle> RectBounds(const RectTransform& rect, const RectTransform& target) {
    // Not through the world: while an object above both is scaled to 0, there is no way back from there.
    const SceneObject* shared = &target.owner;
    while (shared && !rect.owner.IsChildOf(*shared)) shared = shared->GetParent();
    // `shared` is now the nearest object, from the target upwards, that `rect` is below, or null
    // if there is none. Both chains stop there, so scales further up never enter the matrices.
    const std::optional<Matrix4> toTarget = InvertPlane(PlaceBelow(shared, &target.owner));
    if (!toTarget) return std::nullopt;
    return BoundsAfter(*toTarget * PlaceBelow(shared, &rect.owner), rect);
}

Ray ScreenPointToRay(Vector2 screenPoint, const Camera* camera) {
    // Without a camera a pixel is one world unit. The ray starts at a depth of -1000, and HitPlane
    // ignores planes behind that.
    return camera ? camera->ScreenToRay(screenPoint) : Ray{Vector3(screenPoint, -1000), forward};
}

bool RectangleContainsRay(const RectTransform& rect, const Ray& ray) {
    // The hit and GetRect share the element's own units, so a rotated or scaled element needs no
    // special case.
    const std::optional<Vector2> hit = HitRectangle(rect, ray);
    return hit && rect.GetRect().Contains(*hit);
}

bool RectangleContainsScreenPoint(const RectTransform& rect, Vector2 screenPoint, const Camera* camera) {
    return RectangleContainsRay(rect, ScreenPointToRay(screenPoint, camera));
}

bool ScreenPointToWorldPointInRectangle(const RectTransform& rect, Vector2 screenPoint, const Camera* camera,
                                        Vector3& worldPoint) {
    const std::optional<Vector3> hit = HitPlane(rect, ScreenPointToRay(screenPoint, camera));
    // On a miss the caller's variable keeps its old value.
    if (hit) worldPoint = *hit;
    return hit.has_value();
}

bool ScreenPointToLocalPointInRectangle(const RectTransform& rect, Vector2 screenPoint, const Camera* camera,
                                        Vector2& localPoint) {
    const std::optional<Vector2> hit = HitRectangle(rect, ScreenPointToRay(screenPoint, camera));
    if (hit) localPoint = *hit;
    return hit.has_value();
}

Vector2 WorldToScreenPoint(const Camera* camera, Vector3 worldPoint) {
    return Vector2(camera ? camera->WorldToScreen(worldPoint) : worldPoint);
}

bool IsPlainMove(const Matrix4& matrix) {
    constexpr float tolerance = 1e-4f;
    // Looks at the axes and leaves out the fourth column, so a move of any length passes. A scale
    // of 1.00005 is within the tolerance, 1.001 is not.
    for (int column = 0; column < 3; ++column)
        for (int row = 0; row < 3; ++row)
            if (std::abs(matrix[column][row] - (column == row ? 1.0f : 0.0f)) > tolerance) return false;
    return true;
}

void DescribeRectUtility() {
    Description<RectTransformUtility>("RectTransformUtility")
        .StaticOnly()
        .Static("ScreenPointToLocalPointInRectangle",
                [](const RectTransform& rect, Vector2 point, Camera* camera) {
                    // Scripts get a pair instead of an output parameter. On a miss its second
                    // value is this zero.
                    Vector2 found{0.0f};
                    const bool isHit = ScreenPointToLocalPointInRectangle(rect, point, camera, found);
                    return std::tuple(isHit, found);
                })
        .Static("ScreenPointToWorldPointInRectangle",
                [](const RectTransform& rect, Vector2 point, Camera* camera) {
                    Vector3 found{0.0f};
                    const bool isHit = ScreenPointToWorldPointInRectangle(rect, point, camera, found);
                    return std::tuple(isHit, found);
                })
        .Static(
            "RectangleContainsScreenPoint",
            [](const RectTransform& rect, Vector2 point, Camera* camera) {
                return RectangleContainsScreenPoint(rect, point, camera);
            },
            nullptr)
        .Static("WorldToScreenPoint", [](Camera* camera, Vector3 point) { return WorldToScreenPoint(camera, point); });
}

}    // namespace engine
