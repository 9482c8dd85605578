#pragma once

#include "core/Client.h"
#include "engine/base/Callback.h"
#include "engine/base/Curve.h"
#include "engine/object/Transform.h"

namespace client {

/// Moves its object relative to its parent with a separate curve for each axis, and scales it with another one.
class CurveMove final : public Component {
public:
    static void Describe();

    // Evaluated over the part of the time that has passed, from 0 to 1.
    Curve elasticX = Curve::Line(0, 0, 1, 1), elasticY = elasticX, elasticZ = elasticX, scale = elasticX;

    /// Moves by `distance`, scaled by the curves.
    void Move(Vector3 distance, float seconds, const Callback<void()>& onEnd);
    /// Moves by the distance to the position on each axis, but always in the positive direction.
    void MoveTo(Vector3 localPosition, float seconds, const Callback<void()>& onEnd);
    void StopMove() { totalTime = 0; }
    bool IsMoveing() const { return totalTime > 0; }

    void OnFrame() override;

private:
    Vector3 startPos, distanceUnit;
    float elapseTime = 0, totalTime = 0;    // in seconds
    Callback<void()> moveEndCallback;
};

}    // namespace client
