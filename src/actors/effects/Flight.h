#pragma once

#include "core/Client.h"
#include "engine/base/Curve.h"
#include "engine/object/Transform.h"

namespace client {

/// The path of a projectile: a point flies straight at the target, and the visible object swings around it.
struct Flight {
    // Offsets to the side and upwards, over the part of the way already flown.
    Curve moveXCurve = Curve::Line(0, 1, 1, 1), moveYCurve = Curve::Line(0, 1, 1, 1);
    float moveXMultiplier = 0, moveYMultiplier = 0;

    void StartAt(Vector3 position);
    /// The part of the way already flown: 0 at the start, 1 at the target.
    float GetProgress(Vector3 target) const;
    /// Moves by one frame; `shown` may be null. Returns false on arrival.
    bool Move(Vector3 target, float speed, Transform* shown);

private:
    Vector3 startPosition, normalPosition;    // the latter is the point without the swinging
    float shownProgress = 0;
};

}    // namespace client
