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
        .Method("GetWorldCenterY", &GetWorldCenterY)
        .Method("Reset", &Reset)
        .Method("GetWidth", &GetWidth)
        .Method("GetHeight", &GetHeight)
        .Method("GetSize", &GetSize);
}

float RectExtensions::GetWorldCenterX(RectTransform& rect) { return WorldCenter(rect).x; }
float RectExtensions::GetWorldCenterY(RectTransform& rect) { return WorldCenter(rect).y; }

void RectExtensions::Reset(RectTransform& ownRect) {
    ownRect.SetLocalScale({1, 1, 1});
    ownRect.SetLocalRotation(noRotation);
}

std::tuple<float, float> RectExtensions::GetSize(const RectTransform& ownRect) {
    return {ownRect.GetSize().x, ownRect.GetSize().y};
}

}    // namespace client
