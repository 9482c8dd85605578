#pragma once

#include "engine/base/Maths.h"

namespace engine {

enum class TouchPhase { Began, Moved, Stationary, Ended, Canceled };
enum class TouchType { Direct, Indirect, Stylus };

/// A finger on the screen, as it is in this frame. Positions are in pixels from the bottom left.
struct Touch {
    int fingerId = 0;    // stays the same while the finger is down
    Vector2 position{0.0f}, rawPosition{0.0f}, deltaPosition{0.0f};
    float deltaTime = 0;
    int tapCount = 0;
    TouchPhase phase = TouchPhase::Began;
    TouchType type = TouchType::Direct;
    float pressure = 0, maximumPossiblePressure = 0;
    float radius = 0, radiusVariance = 0;
    float altitudeAngle = 0, azimuthAngle = 0;
    bool isMouse = false;    // the left button of a mouse counts as a finger too

    bool IsOver() const { return phase == TouchPhase::Ended || phase == TouchPhase::Canceled; }
    static void Describe();
};

}    // namespace engine
