#pragma once

#include "engine/ui/RectTransform.h"

namespace engine {

class Camera;

// Conversions between pixels of the screen, counted from the bottom left, and the planes of UI elements. The camera is null for
// a UI that is drawn over all cameras.

/// False when the ray through the point misses the plane of the rectangle.
bool ScreenPointToLocalPointInRectangle(const RectTransform& rect, Vector2 screenPoint, const Camera* camera,
                                        Vector2& localPoint);
bool ScreenPointToWorldPointInRectangle(const RectTransform& rect, Vector2 screenPoint, const Camera* camera,
                                        Vector3& worldPoint);
bool RectangleContainsScreenPoint(const RectTransform& rect, Vector2 screenPoint, const Camera* camera = nullptr);
Ray ScreenPointToRay(Vector2 screenPoint, const Camera* camera);
bool RectangleContainsRay(const RectTransform& rect, const Ray& ray);
Vector2 WorldToScreenPoint(const Camera* camera, Vector3 worldPoint);

/// Converts from the world to the space of a transform, even if its depth is scaled to 0. No value if its width or height is.
std::optional<Matrix4> WorldToPlane(const Transform& transform);
/// The axis-aligned rectangle around `rect` after a transformation of its world corners.
Rectangle RectBounds(const RectTransform& rect, const Matrix4& worldToTarget);
/// The axis-aligned rectangle around `rect` in the space of `target`, even while an object above both is scaled to 0. No value
/// if `target` itself is scaled to 0.
std::optional<Rectangle> RectBounds(const RectTransform& rect, const RectTransform& target);
/// Whether the matrix neither rotates nor scales.
bool IsPlainMove(const Matrix4& matrix);

/// Scripts find these functions under "RectTransformUtility".
void DescribeRectUtility();

}    // namespace engine
