#pragma once

#include "core/Client.h"
#include "engine/base/Callback.h"
#include "engine/object/Transform.h"

namespace client {

/// Flies freely: over the ground towards a place or in a direction, and up and down by itself:
///     glider:GetComponent("FlyMove"):MoveY(20, 0, 0.5)    -- up to 20 m above the ground: faster first, slower in the end
///     glider:GetComponent("FlyMove"):MoveTo(50, 30, 12)
/// The callback tells: 0 stopped; 1 it flies on its way, 2 it is there; 3 it rises or falls, 4 it has risen to the height, 5 it
/// has landed. Times are those of the game; only the speed up and down is one per frame.
class FlyMove final : public Component {
public:
    static void Describe();

    float AccelerationY = 1, AccelerationXZ = 0;
    float MaxFallingSecs = 5;    // where there is no ground it falls no longer
    Vector2 Speed;               // x: over the ground, metres a second; y: upwards, metres a frame
    Vector3 Target;
    float RayDistance = 999;
    bool MovingXZ = false, MovingY = false;

    void MoveTo(float x, float z, float speed);
    /// For a stick that gives a direction. A speed of 0 or less is a brake.
    void AdjustMoveMent(float fx, float fz, float speed);
    /// To a height above the ground, or down from here when that is 0 or less.
    void MoveY(float y, float speedy, float acceleration);
    void StopMove();
    void Land();
    void Reset();
    void SetStateChangeCallBack(const Callback<void(int)>& callback) { moveCallback = callback; }

    void OnFrame() override;

private:
    void FlyAhead();
    void RiseOrFall();
    void Rise(float height);
    void Fall(float height);
    void SetHeight(float height);

    Callback<void(int)> moveCallback;
    float targetDis = 0;    // the whole way up
    float fallingTime = 0;
};

}    // namespace client
