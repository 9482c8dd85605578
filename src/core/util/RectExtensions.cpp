#include "core/util/RectExtensions.h"

#include "engine/object/Describe.h"

namespace client {
namespace {

Vector3 WorldCenter(const RectTransform& rect) {
    const auto corners = rect.GetWorldCorners();
    return (corners[0] + corners[2]) * 0.5f;
}

}    // namespace

void RectExtensions::Describe() {
    Extension<RectTransform>("RectExtensions")
        .Method("GetWorldCenterX", &GetWorldCenterX)
        .Method("GetWorldCenterY", &GetWorldCenterY);
}

float RectExtensions::GetWorldCenterX(RectTransform& rect) { return WorldCenter(rect).x; }
float RectExtensions::GetWorldCenterY(RectTransform& rect) { return WorldCenter(rect).y; }

}    // namespace client
