#pragma once

#include "engine/ui/RectTransform.h"

namespace engine {

class Camera;

// Between pixels of the screen, counted from the bottom left, and the planes that UI elements lie on. The camera is null
// for a UI that lies over all cameras.

/// False when the ray through the point misses the plane of the rectangle.
bool ScreenPointToLocalPointInRectangle(const RectTransform& rect, Vector2 screenPoint, const Camera* camera,
                                        Vector2& localPoint);
bool ScreenPointToWorldPointInRectangle(const RectTransform& rect, Vector2 screenPoint, const Camera* camera,
                                        Vector3& worldPoint);
bool RectangleContainsScreenPoint(const RectTransform& rect, Vector2 screenPoint, const Camera* camera = nullptr);
Ray ScreenPointToRay(Vector2 screenPoint, const Camera* camera);
bool RectangleContainsRay(const RectTransform& rect, const Ray& ray);
Vector2 WorldToScreenPoint(const Camera* camera, Vector3 worldPoint);

/// From the world to the space of a transform, also when it has no depth. Nothing when it is scaled to nothing.
std::optional<Matrix4> WorldToPlane(const Transform& transform);
/// The upright rectangle around `rect` after a transformation of its world corners.
Rectangle RectBounds(const RectTransform& rect, const Matrix4& worldToTarget);
/// Neither turned nor scaled.
bool IsPlainMove(const Matrix4& matrix);

/// Scripts find these functions under "RectTransformUtility".
void DescribeRectUtility();

}    // namespace engine
