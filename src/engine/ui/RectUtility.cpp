#include "engine/ui/RectUtility.h"

#include "engine/graphics/components/Camera.h"
#include "engine/object/Describe.h"

namespace engine {
namespace {

/// Where a ray meets the plane of a rectangle, in the world and in the rectangle's own units.
struct PlaneHit {
    Vector3 world;
    Vector2 local;
};
std::optional<PlaneHit> HitPlane(const RectTransform& rect, const Ray& ray) {
    const Matrix4& matrix = rect.GetLocalToWorld();
    const Vector3 x(matrix[0]), y(matrix[1]), origin(matrix[3]), normal = glm::cross(x, y);
    const float slope = glm::dot(normal, ray.direction);
    if (slope == 0) return std::nullopt;    // seen from the side, or scaled to nothing
    const float distance = glm::dot(normal, origin - ray.origin) / slope;
    if (!(distance >= 0)) return std::nullopt;
    const Vector3 point = ray.At(distance), way = point - origin;
    const float xx = glm::dot(x, x), yy = glm::dot(y, y), xy = glm::dot(x, y), area = xx * yy - xy * xy;
    const float alongX = glm::dot(way, x), alongY = glm::dot(way, y);
    return PlaneHit{point, {(alongX * yy - alongY * xy) / area, (alongY * xx - alongX * xy) / area}};
}

struct RectTransformUtility {};

}    // namespace

std::optional<Matrix4> WorldToPlane(const Transform& transform) {
    Matrix4 matrix = transform.GetLocalToWorld();
    // Elements are flat, so a depth scale of 0 is as good as any.
    if (Vector3(matrix[2]) == Vector3(0)) matrix[2] = Vector4(glm::cross(Vector3(matrix[0]), Vector3(matrix[1])), 0);
    if (glm::determinant(matrix) == 0) return std::nullopt;
    return glm::inverse(matrix);
}

Rectangle RectBounds(const RectTransform& rect, const Matrix4& worldToTarget) {
    const Matrix4 toTarget = worldToTarget * rect.GetLocalToWorld();
    Vector2 low(std::numeric_limits<float>::max()), high(std::numeric_limits<float>::lowest());
    for (const Vector3& corner : rect.GetLocalCorners()) {
        const Vector2 point(toTarget * Vector4(corner, 1));
        low = glm::min(low, point);
        high = glm::max(high, point);
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

Ray ScreenPointToRay(Vector2 screenPoint, const Camera* camera) {
    return camera ? camera->ScreenToRay(screenPoint) : Ray{Vector3(screenPoint, -1000), forward};
}

bool RectangleContainsRay(const RectTransform& rect, const Ray& ray) {
    const std::optional<PlaneHit> hit = HitPlane(rect, ray);
    return hit && rect.GetRect().Contains(hit->local);
}

bool RectangleContainsScreenPoint(const RectTransform& rect, Vector2 screenPoint, const Camera* camera) {
    return RectangleContainsRay(rect, ScreenPointToRay(screenPoint, camera));
}

bool ScreenPointToWorldPointInRectangle(const RectTransform& rect, Vector2 screenPoint, const Camera* camera,
                                        Vector3& worldPoint) {
    const std::optional<PlaneHit> hit = HitPlane(rect, ScreenPointToRay(screenPoint, camera));
    if (hit) worldPoint = hit->world;
    return hit.has_value();
}

bool ScreenPointToLocalPointInRectangle(const RectTransform& rect, Vector2 screenPoint, const Camera* camera,
                                        Vector2& localPoint) {
    const std::optional<PlaneHit> hit = HitPlane(rect, ScreenPointToRay(screenPoint, camera));
    if (hit) localPoint = hit->local;
    return hit.has_value();
}

Vector2 WorldToScreenPoint(const Camera* camera, Vector3 worldPoint) {
    return Vector2(camera ? camera->WorldToScreen(worldPoint) : worldPoint);
}

bool IsPlainMove(const Matrix4& matrix) {
    constexpr float tolerance = 1e-4f;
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
