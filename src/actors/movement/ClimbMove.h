#pragma once

#include "core/Client.h"
#include "engine/base/Callback.h"
#include "engine/object/Transform.h"

namespace client {

/// Climbs the wall that its object faces, and jumps onto the top:
///     climber:GetComponent("ClimbMove"):Climb(1.5)    -- metres a second
/// The callback gets 1 when the climb starts, 2 at the top, 3 when the jump starts, and 4 on landing. If there is no roof behind
/// the wall, 2 is the last call.
class ClimbMove final : public Component {
public:
    static void Describe();

    float Speed = 0;
    float Size = 1;    // distance from the wall
    float RayDistance = 10;
    float RayOffsetY = 0;      // height above the object of the ray that looks for the wall
    float JumpDistance = 2;    // how far ahead it looks for the roof
    float JumpSpeed = 2;
    bool moving = false;

    void Climb(float speed);
    void SetStateChangeCallBack(const Callback<void(int)>& callback) { moveCallback = callback; }

    void OnFrame() override;

private:
    void Jump();
    void GoUp();
    void LeaveWall(Vector3 ahead);

    bool jumping = false;
    Vector3 jumpTarget;
    Callback<void(int)> moveCallback;
};

}    // namespace client
