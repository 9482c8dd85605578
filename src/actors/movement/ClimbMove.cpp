/*
 * Moves an object up a wall and over its edge, one step a frame. `Climb` sets `moving`, and `GoUp`
 * climbs until its ray misses the wall; `LeaveWall` then looks for a roof and sets `jumping`, and
 * `Jump` flies there. The flags change before each callback, since a callback may start another
 * climb or destroy the object.
 */
#include "actors/movement/ClimbMove.h"

#include "actors/movement/Terrain.h"
#include "core/FrameOrder.h"
#include "engine/base/Clock.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"
#include "engine/physics/Physics.h"

namespace client {
namespace {

constexpr int climbing = 1, onTop = 2, leaping = 3, landed = 4;

}    // namespace

void ClimbMove::Describe() {
    Description<ClimbMove>("ClimbMove")
        .Base<Component>()
        .FrameOrder(frameOrder::mover)
        .Field("Speed", &ClimbMove::Speed)
        .Field("Size", &ClimbMove::Size)
        .Field("RayDistance", &ClimbMove::RayDistance)
        .Field("RayOffsetY", &ClimbMove::RayOffsetY)
        .Field("JumpDistance", &ClimbMove::JumpDistance)
        .Field("JumpSpeed", &ClimbMove::JumpSpeed)
        .Variable("moving", &ClimbMove::moving)
        .Method("Climb", &ClimbMove::Climb)
        .Method("SetStateChangeCallBack", &ClimbMove::SetStateChangeCallBack);
}

void ClimbMove::Climb(float speed) {
    Speed = speed;
    if (!std::exchange(moving, true)) moveCallback(climbing);
}

void ClimbMove::Jump() {
    const Vector3 position = GetTransform().GetPosition();
    const float distance = glm::distance(position, jumpTarget);
    // The fraction gives a constant speed: at distance 4, `JumpSpeed` 2 and 0.02 seconds it is
    // 0.02 / (4 / 2) = 0.01, a step of 0.04. Stopping below 0.1 also keeps the distance in the
    // divisor away from zero.
    if (distance >= 0.1f)
        return GetTransform().SetPosition(Lerp(position, jumpTarget, Clock::FrameTime() / (distance / JumpSpeed)));
    jumping = false;
    moveCallback(landed);
}

void ClimbMove::GoUp() {
    const Vector3 position = GetTransform().GetPosition(), view = GetTransform().GetForward();
    const Vector3 ahead = Normalized(Vector3(view.x, 0, view.z));
    const auto wall = Physics::Raycast({position + up * RayOffsetY, ahead}, RayDistance, SolidLayers());
    if (!wall) return LeaveWall(ahead);
    const Vector3 place(wall->point.x - ahead.x * Size, position.y + Speed * Clock::FrameTime(), wall->point.z - ahead.z * Size);
    if (IsFinite(place)) GetTransform().SetPosition(place);
    // A normal that points straight up or down leaves no horizontal part, and the object then
    // keeps its direction.
    const Vector3 inwards = Normalized(-Vector3(wall->normal.x, 0, wall->normal.z));
    if (inwards != Vector3()) GetTransform().SetForward(inwards);
}

void ClimbMove::LeaveWall(Vector3 ahead) {
    moving = false;
    Speed = 0;
    moveCallback(onTop);
    if (moving || owner.IsDestroying()) return;    // the callback has started another climb or destroyed the object
    // The ray falls from 100 units above the object, so it finds the topmost surface below that
    // height.
    const Vector3 above = GetTransform().GetPosition() + up * 100.0f + ahead * JumpDistance;
    const auto roof = Physics::Raycast({above, -up}, 9999, SolidLayers());
    if (!roof) return;
    jumpTarget = roof->point;
    jumping = true;
    moveCallback(leaping);
}

void ClimbMove::OnFrame() {
    if (jumping) Jump();
    if (moving && !owner.IsDestroying()) GoUp();
}

}    // namespace client
