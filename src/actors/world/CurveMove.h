#pragma once

#include "core/Client.h"
#include "engine/base/Callback.h"
#include "engine/base/Curve.h"
#include "engine/object/Transform.h"

namespace client {

/// Moves its object below its parent, on each axis by a curve of its own, and lets it grow meanwhile.
class CurveMove final : public Component {
public:
    static void Describe();

    // Over the part of the time, from 0 to 1. They may go on behind that.
    Curve elasticX = Curve::Line(0, 0, 1, 1), elasticY = elasticX, elasticZ = elasticX, scale = elasticX;

    /// By so much on each axis.
    void Move(Vector3 distance, float seconds, const Callback<void()>& onEnd);
    /// By as much as the place is away on each axis, but always towards the positive side.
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
