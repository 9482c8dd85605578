#pragma once

#include "core/Client.h"
#include "engine/base/Callback.h"
#include "engine/object/Transform.h"

namespace client {

/// Flies freely: over the ground to a place or in a direction, and independently of that up and down:
///     glider:GetComponent("FlyMove"):MoveY(20, 0, 0.5)    -- up to 20 m above the ground: first faster, then slower
///     glider:GetComponent("FlyMove"):MoveTo(50, 30, 12)
/// The callback gets 0 when the flight is stopped, 1 when `AdjustMoveMent` starts one, and 2 on arrival; 3 when the object starts
/// to rise or fall, 4 when it has reached its height, and 5 on landing. Times follow the game's time scale; only the vertical
/// speed is per frame.
class FlyMove final : public Component {
public:
    static void Describe();

    float AccelerationY = 1, AccelerationXZ = 0;
    float MaxFallingSecs = 5;    // the longest fall where there is no ground below
    Vector2 Speed;               // x: over the ground, in metres a second; y: upwards, in metres a frame
    Vector3 Target;
    float RayDistance = 999;
    bool MovingXZ = false, MovingY = false;

    void MoveTo(float x, float z, float speed);
    /// Flies in a direction, for example that of a joystick. A `speed` of 0 or less is used as an acceleration, and so slows the
    /// flight down.
    void AdjustMoveMent(float fx, float fz, float speed);
    /// Rises to the height `y` above the ground, or falls if `y` is 0 or less.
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
    float targetDis = 0;    // height difference of the climb
    float fallingTime = 0;
};

}    // namespace client
