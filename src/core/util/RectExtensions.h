#pragma once

#include <tuple>

#include "core/Client.h"
#include "engine/ui/RectTransform.h"

namespace client {

/// Questions about a rectangle that is shown; for the scripts members of `RectTransform`.
struct RectExtensions {
    static void Describe();

    // Its middle in the world.
    static float GetWorldCenterX(RectTransform& rect);
    static float GetWorldCenterY(RectTransform& rect);

    /// Neither turned nor scaled any more.
    static void Reset(RectTransform& ownRect);
    static float GetWidth(const RectTransform& ownRect) { return ownRect.GetSize().x; }
    static float GetHeight(const RectTransform& ownRect) { return ownRect.GetSize().y; }
    /// Width and height.
    static std::tuple<float, float> GetSize(const RectTransform& ownRect);
};

}    // namespace client
