#pragma once

#include <tuple>

#include "core/Client.h"
#include "engine/ui/RectTransform.h"

namespace client {

/// Helpers for UI rectangles. Scripts call them as members of `RectTransform`.
struct RectExtensions {
    static void Describe();

    // The centre in world space.
    static float GetWorldCenterX(RectTransform& rect);
    static float GetWorldCenterY(RectTransform& rect);

    /// Removes rotation and scale.
    static void Reset(RectTransform& ownRect);
    static float GetWidth(const RectTransform& ownRect) { return ownRect.GetSize().x; }
    static float GetHeight(const RectTransform& ownRect) { return ownRect.GetSize().y; }
    /// Width and height.
    static std::tuple<float, float> GetSize(const RectTransform& ownRect);
};

}    // namespace client
