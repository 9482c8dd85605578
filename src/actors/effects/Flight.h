#pragma once

#include "core/Client.h"
#include "engine/base/Curve.h"
#include "engine/object/Transform.h"

namespace client {

/// The way of a projectile: a point flies straight at the target, and what is shown swings around it.
struct Flight {
    // How far to the side and up, over the part of the way that lies behind.
    Curve moveXCurve = Curve::Line(0, 1, 1, 1), moveYCurve = Curve::Line(0, 1, 1, 1);
    float moveXMultiplier = 0, moveYMultiplier = 0;

    void StartAt(Vector3 position);
    /// How much of the way lies behind: 0 at the start, 1 at the target.
    float GetPart(Vector3 target) const;
    /// Goes on for a frame, with whatever is shown of it. False once it has arrived.
    bool Move(Vector3 target, float speed, Transform* shown);

private:
    Vector3 startPosition, normalPosition;    // the latter is that of the point
    float shownPart = 0;
};

}    // namespace client
