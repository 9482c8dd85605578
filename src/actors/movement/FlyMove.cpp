/*
 * Flies an object by two independent motions: horizontally to a target, and vertically up to a
 * height or down to the ground. `MoveTo`, `AdjustMoveMent` and `MoveY` set speeds, targets and
 * flags; `OnFrame` then takes a step of each motion whose flag is set. The flags are updated
 * before each callback, so a callback can start the next motion.
 */
#include "actors/movement/FlyMove.h"

#include "actors/movement/Terrain.h"
#include "core/FrameOrder.h"
#include "engine/base/Clock.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"
#include "engine/physics/Physics.h"

namespace client {
namespace {

constexpr int halted = 0, onTheWay = 1, atTarget = 2, risingOrFalling = 3, highEnough = 4, onGround = 5;

}    // namespace

void FlyMove::Describe() {
    Description<FlyMove>("FlyMove")
        .Base<Component>()
        .FrameOrder(frameOrder::mover)
        .Stored("AccelerationY", &FlyMove::AccelerationY)
        .Stored("AccelerationXZ", &FlyMove::AccelerationXZ)
        .Field("MaxFallingSecs", &FlyMove::MaxFallingSecs)
        .Field("RayDistance", &FlyMove::RayDistance)
        .Field("Speed", &FlyMove::Speed)
        .Field("Target", &FlyMove::Target)
        .Method("MoveTo", &FlyMove::MoveTo)
        .Method("AdjustMoveMent", &FlyMove::AdjustMoveMent)
        .Method("MoveY", &FlyMove::MoveY)
        .Method("StopMove", &FlyMove::StopMove)
        .Method("Reset", &FlyMove::Reset)
        .Method("SetStateChangeCallBack", &FlyMove::SetStateChangeCallBack);
}

void FlyMove::MoveTo(float x, float z, float speed) {
    if (!(AccelerationXZ > 0)) AccelerationXZ = 0;    // the last flight may have been slowed down
    Speed.x = speed;
    Target.x = x;
    Target.z = z;
    MovingXZ = true;
}

void FlyMove::AdjustMoveMent(float fx, float fz, float speed) {
    // Such a value isn't used as a speed but becomes the horizontal acceleration, while the target
    // stays: -3 takes 3 off `Speed.x` in a second of flight.
    if (!(speed > 0)) {
        AccelerationXZ = speed;
        return;
    }
    const Vector3 position = GetTransform().GetPosition();
    const bool wasMoving = MovingXZ;
    // With a direction of length 1 the target is one second away at this speed, so calls must be
    // repeated to keep the object flying: from x = 10 with `fx` 1 and speed 4 it is 14.
    MoveTo(position.x + speed * fx, position.z + speed * fz, speed);
    if (!wasMoving) moveCallback(onTheWay);
}

void FlyMove::MoveY(float y, float speedy, float acceleration) {
    if (y > 0) {
        const Vector3 position = GetTransform().GetPosition();
        const Ray down{position + up * 10.0f, -up};
        const auto ground = Physics::Raycast(down, 999, GameLayers::MaskOf({GameLayers::Walkable}));
        if (!ground) return;
        AccelerationY = acceleration;
        // `y` counts from the ground, not from the origin: ground at 20 and `y` 5 give a target of
        // 25, and an object at 21 has 4 units to rise.
        Target.y = ground->point.y + y;
        targetDis = Target.y - position.y;
    } else {
        AccelerationY = 0;
    }
    Speed.y = speedy;
    if (!std::exchange(MovingY, true)) moveCallback(risingOrFalling);
}

void FlyMove::StopMove() {
    MovingXZ = false;
    moveCallback(halted);
}

void FlyMove::Land() {
    fallingTime = Speed.y = AccelerationY = AccelerationXZ = 0;
    MovingXZ = MovingY = false;
    moveCallback(onGround);
}

void FlyMove::Reset() {
    AccelerationXZ = AccelerationY = targetDis = 0;
    Speed = {};
    moveCallback = nullptr;
    MovingXZ = MovingY = false;
}

void FlyMove::FlyAhead() {
    const Vector3 position = GetTransform().GetPosition(), goal(Target.x, position.y, Target.z);
    const float distance = glm::distance(position, goal);
    if (!std::isfinite(distance) || std::isnan(Speed.x)) return StopMove();    // the target can never be reached
    GetTransform().LookAt(goal);
    if (distance < 0.1f) {
        AccelerationXZ = 0;
        MovingXZ = false;
        return moveCallback(atTarget);
    }
    Speed.x += AccelerationXZ * Clock::FrameTime();
    GetTransform().SetPosition(Lerp(position, goal, Clock::FrameTime() / (distance / Speed.x)));
}

void FlyMove::SetHeight(float height) {
    const Vector3 position = GetTransform().GetPosition();
    GetTransform().SetPosition({position.x, height, position.z});
}

void FlyMove::Rise(float height) {
    const float before = GetTransform().GetPosition().y;
    SetHeight(height);
    if (Target.y <= height) {
        AccelerationY = Speed.y = 0;
        MovingY = false;
        return moveCallback(highEnough);
    }
    // It accelerates on the first half of the way, and slows down on the second.
    const float half = targetDis / 2;
    // Compares the way left before and after the step, so the sign changes just when the middle is
    // crossed: with 10 to rise, going from 5.2 left to 4.8 turns it.
    if ((Target.y - height > half) != (Target.y - before > half)) AccelerationY = -AccelerationY;
}

void FlyMove::Fall(float height) {
    const Vector3 position = GetTransform().GetPosition();
    // Starting 100 above the next height finds ground that the step would pass through.
    // `RayDistance` includes these 100 units: 120 reaches 20 below that height.
    const Ray down{{position.x, height + 100, position.z}, -up};
    if (const auto ground = Physics::Raycast(down, RayDistance, SolidLayers())) {
        fallingTime = 0;
        if (position.y - ground->point.y < 0.5f) {
            GetTransform().SetPosition(ground->point);
            return Land();
        }
    } else if ((fallingTime += Clock::FrameTime()) > MaxFallingSecs) {
        // Ends a fall with no ground in reach; the object stays at the height it has.
        return Land();
    }
    SetHeight(height);
}

void FlyMove::RiseOrFall() {
    const float height = GetTransform().GetPosition().y, gain = AccelerationY * Clock::FrameTime();
    // Steps are coarse, so an object that slows down near the target height could otherwise stop and fall just below it.
    const bool isBraking = Speed.y > 0 && gain < 0 && Target.y > height && Target.y - height <= targetDis / 2;
    // While braking, a speed of 0.05 with a gain of -0.08 would become -0.03; it is set to 0.08
    // instead, so the object still rises.
    Speed.y = isBraking && Speed.y + gain <= 0 ? -gain : Speed.y + gain;

    // `Speed.y` is added without the frame time, so it counts units per frame, unlike `Speed.x`.
    const float next = height + Speed.y;
    if (!std::isfinite(next)) return Land();
    if (Speed.y > 0)
        Rise(next);
    else if (Speed.y < 0)
        Fall(next);
}

void FlyMove::OnFrame() {
    if (MovingXZ) FlyAhead();
    if (MovingY && !owner.IsDestroying()) RiseOrFall();
}

}    // namespace client
