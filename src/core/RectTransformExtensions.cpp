#include "core/RectTransformExtensions.h"

#include "engine/object/Describe.h"

namespace client {
namespace {

Vector3 WorldCenter(const RectTransform& rect) {
    const auto corners = rect.GetWorldCorners();
    return (corners[0] + corners[2]) * 0.5f;
}

}    // namespace

void RectTransformExtensions::Describe() {
    Extension<RectTransform>("RectTransformExtensions")
        .Method("GetWorldCenterX", &GetWorldCenterX)
        .Method("GetWorldCenterY", &GetWorldCenterY);
}

float RectTransformExtensions::GetWorldCenterX(RectTransform& rect) { return WorldCenter(rect).x; }
float RectTransformExtensions::GetWorldCenterY(RectTransform& rect) { return WorldCenter(rect).y; }

}    // namespace client
