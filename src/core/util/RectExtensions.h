#pragma once

#include "core/Client.h"
#include "engine/ui/RectTransform.h"

namespace client {

/// The middle of a rectangle in the world; for the scripts a member of `RectTransform`.
struct RectExtensions {
    static void Describe();

    static float GetWorldCenterX(RectTransform& rect);
    static float GetWorldCenterY(RectTransform& rect);
};

}    // namespace client
