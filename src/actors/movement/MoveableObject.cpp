#include "actors/movement/MoveableObject.h"

#include <algorithm>
#include <array>
#include <limits>

#include "actors/movement/Terrain.h"
#include "core/FrameOrder.h"
#include "engine/base/Clock.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"
#include "engine/physics/Physics.h"

namespace client {
namespace {

constexpr int stopped = 0, arrived = 1;
constexpr float noGround = -std::numeric_limits<float>::infinity();

}    // namespace

void MoveableObject::Describe() {
    DescribeEnum<AUTO_ROTATE_AXIS>(
        "MoveableObject.AUTO_ROTATE_AXIS",
        {{"ARA_X", AUTO_ROTATE_AXIS::ARA_X}, {"ARA_Y", AUTO_ROTATE_AXIS::ARA_Y}, {"ARA_Z", AUTO_ROTATE_AXIS::ARA_Z}});
    Description<MoveableObject>("MoveableObject")
        .Base<Component>()
        .FrameOrder(frameOrder::mover)
        .Field("OnFlyingRoad", &MoveableObject::OnFlyingRoad)
        .Stored("offset", &MoveableObject::offset)
        .Stored("checkWater", &MoveableObject::checkWater)
        .Stored("waterHeight", &MoveableObject::waterHeight)
        .Stored("min_fly_height", &MoveableObject::min_fly_height)
        .Stored("isAutoRotate", &MoveableObject::isAutoRotate)
        .Stored("autoRotateSpeed", &MoveableObject::autoRotateSpeed)
        .Stored("autoRotateAxis", &MoveableObject::autoRotateAxis)
        .Method("MoveTo",
                [](MoveableObject& self, float x, float y, float z, float speed) {
                    self.MoveTo({x, y, z}, speed);
                })
        .Method("MoveTo", &MoveableObject::MoveTo)
        .Method("StopMove", &MoveableObject::StopMove)
        .Method("RotateTo",
                [](MoveableObject& self, float x, float y, float z, float speed) {
                    self.RotateTo({x, y, z}, speed);
                })
        .Method("RotateTo", &MoveableObject::RotateTo)
        .Method("StopRotate", &MoveableObject::StopRotate)
        .Method("SetPosition",
                [](MoveableObject& self, float x, float y, float z) {
                    self.SetPosition({x, y, z});
                })
        .Method("SetPosition", &MoveableObject::SetPosition)
        .Method("SetRotation",
                [](MoveableObject& self, float x, float y, float z) {
                    self.SetRotation({x, y, z});
                })
        .Method("SetRotation",
                [](MoveableObject& self, const Quaternion& rotation) { self.GetTransform().SetRotation(rotation); })
        .Method("SetOffset",
                [](MoveableObject& self, float x, float y, float z) {
                    self.SetOffset({x, y, z});
                })
        .Method("SetMoveCallback", &MoveableObject::SetMoveCallback)
        .Method("SetEnterWaterCallBack", &MoveableObject::SetEnterWaterCallBack)
        .Method("SetAutoRotate", &MoveableObject::SetAutoRotate)
        .Method("Height", &MoveableObject::Height)
        .Method("CheckCanClimb", &MoveableObject::CheckCanClimb)
        .Method("Reset", &MoveableObject::Reset)
        .Property("CheckWater", &MoveableObject::CheckWater, &MoveableObject::SetCheckWater)
        .Property("WaterHeight", &MoveableObject::WaterHeight, &MoveableObject::SetWaterHeight)
        .Property("IsFly", &MoveableObject::IsFly, &MoveableObject::SetIsFly)
        .Property("IsMoving", &MoveableObject::IsMoving);
}

// ---- Position on the ground

float MoveableObject::HeightByMask(LayerMask layers, Vector3 position) const {
    if (IsSame(position, Vector3())) position = GetTransform().GetPosition();
    constexpr float highest = 10000, aboveGround = 0.01f;
    std::array<RayHit, 8> hits;    // surfaces on top of each other
    const Ray fromAbove{position + up * highest, -up};
    const int count = Physics::RaycastAll(fromAbove, hits, Physics::unlimited, layers);
    float height = noGround;
    for (int i = 0; i < count; ++i)
        if (hits[i].point.y > height) height = hits[i].point.y + aboveGround;
    return height;
}
float MoveableObject::Height(int layer, Vector3 position) const { return HeightByMask(GameLayers::MaskOf({layer}), position); }

MoveableObject::Ground MoveableObject::FindGround(Vector3 position) const {
    if (IsSame(position, Vector3())) position.y = 1;    // for `Height`, zero is the object's own position
    const float ground = Height(OnFlyingRoad ? GameLayers::FlyRoad : GameLayers::Walkable, position);
    if (!checkWater) return {ground, false};
    const float water = Height(GameLayers::Water, position);
    const bool isDeep = water - ground > waterHeight;
    return {isDeep ? water : ground, isDeep};
}

void MoveableObject::NoteWater(bool isNowInWater) {
    // The flag changes before the call, as the callback may move the object.
    if (checkWater && std::exchange(isInWater, isNowInWater) != isNowInWater) enterWaterCallBack(isNowInWater);
}

Vector3 MoveableObject::FixToGround(Vector3 position) {
    const Ground ground = FindGround(position);
    NoteWater(ground.isWater);
    return {position.x, ground.height == noGround ? position.y : ground.height, position.z};
}

/// Moves the object to the ground at `position`. `isLifted` means that the height already includes the offsets: where there is no
/// ground, they must not be added again.
void MoveableObject::Place(Vector3 position, bool isLifted) {
    if (!IsFinite(position)) return;
    const Ground ground = FindGround(position);
    const float newLift = offset.y + fly_offset.y;
    if (ground.height == noGround)
        position.y += newLift - (isLifted ? lift : 0);
    else
        position.y = ground.height + newLift;
    position.x += offset.x + fly_offset.x;
    position.z += offset.z + fly_offset.z;
    if (!IsFinite(position)) return;
    lift = newLift;
    GetTransform().SetPosition(position);
    NoteWater(ground.isWater);
}

void MoveableObject::SetPosition(Vector3 position) { Place(position, false); }
void MoveableObject::UpdatePosition() { Place(GetTransform().GetPosition(), true); }

void MoveableObject::SetOffset(Vector3 newOffset) {
    offset = newOffset;
    UpdatePosition();
}

void MoveableObject::SetFlyOffset(Vector3 newOffset) {
    fly_offset = newOffset;
    UpdatePosition();
}

void MoveableObject::SetCheckWater(bool isChecked) {
    checkWater = isChecked;
    UpdatePosition();
}

void MoveableObject::SetWaterHeight(float depth) {
    waterHeight = depth;
    if (checkWater) UpdatePosition();
}

void MoveableObject::SetEnterWaterCallBack(const Callback<void(bool)>& callback) {
    enterWaterCallBack = callback;
    callback(isInWater);
}

// ---- Walking and turning

void MoveableObject::MoveTo(Vector3 target, float speed) {
    moveTarget = target;
    moveSpeed = speed;
    moving = true;
}

void MoveableObject::StopMove() {
    moving = false;
    OnFlyingRoad = false;
    moveCallback(stopped);
}

void MoveableObject::Walk() {
    Vector3 position = GetTransform().GetPosition() - Vector3(offset.x, 0, offset.z);    // `Place` adds x and z again
    const Vector3 way(moveTarget.x - position.x, 0, moveTarget.z - position.z), ahead = Normalized(way);
    const float time = Clock::UnscaledFrameTime(), stride = time > 0 ? time * moveSpeed : 0;
    if (!IsFinite(way) || std::isnan(stride)) return StopMove();    // the target can never be reached

    const bool isThere = glm::dot(way, way) <= stride * stride || ahead == Vector3();
    if (isThere) {
        moving = false;
        position = {moveTarget.x, isFly ? position.y : moveTarget.y, moveTarget.z};
    } else {
        position += ahead * stride;
    }
    Place(position, !isThere || isFly);
    if (isThere && !owner.IsDestroying()) moveCallback(arrived);
}

void MoveableObject::RotateTo(Vector3 target, float speed) {
    const Vector3 way = target - GetTransform().GetPosition(), ahead = Normalized(Vector3(way.x, 0, way.z));
    if (!(glm::dot(ahead, ahead) > 0)) return;    // the target is at the object's own place, or not finite
    rotateTarget = LookRotation(ahead);
    rotateSpeed = speed;
    rotating = true;
}

void MoveableObject::StopRotate() {
    rotating = false;
    rotateCallback(stopped);
}

void MoveableObject::Turn() {
    const Quaternion next = Slerp(GetTransform().GetRotation(), rotateTarget, Clock::UnscaledFrameTime() * rotateSpeed);
    const bool isThere = Angle(next, rotateTarget) < 0.01f;
    GetTransform().SetRotation(isThere ? rotateTarget : next);
    if (!isThere) return;
    rotating = false;
    rotateCallback(arrived);
}

void MoveableObject::SetRotationOffset(Vector3 degrees) { GetTransform().SetEuler(GetTransform().GetEuler() + degrees); }
void MoveableObject::SetRotationX(float degrees) { GetTransform().SetEuler({degrees, GetTransform().GetEuler().y, 0}); }

void MoveableObject::SetAutoRotate(bool rotates, float speed, int axis) {
    isAutoRotate = rotates;
    autoRotateSpeed = speed;
    autoRotateAxis = static_cast<AUTO_ROTATE_AXIS>(axis);
}

/// Euler angles read back from a rotation never pass 90 degrees of pitch, so the spin continues from the angles that it set last.
void MoveableObject::Spin() {
    const int axis = static_cast<int>(autoRotateAxis);
    if (axis < 0 || axis > 2 || !std::isfinite(autoRotateSpeed)) return;
    if (GetTransform().GetLocalRotation() != spunRotation) spunAngles = GetTransform().GetLocalEuler();
    spunAngles[axis] = std::fmod(spunAngles[axis] + autoRotateSpeed, 360.0f);
    GetTransform().SetLocalEuler(spunAngles);
    spunRotation = GetTransform().GetLocalRotation();
}

void MoveableObject::OnFrame() {
    const bool wasMoving = moving;
    if (moving) Walk();
    if (owner.IsDestroying()) return;    // destroyed by a callback
    if (rotating)
        Turn();
    else if (!wasMoving && isAutoRotate && autoRotateSpeed != 0)
        Spin();
}

// ---- Flying

void MoveableObject::SetIsFly(bool flies) {
    if (flies) {
        const Vector3 position = GetTransform().GetPosition();
        const float ground = Height(GameLayers::Walkable, position);
        flyHeight = min_fly_height + (ground == noGround ? position.y - lift : ground);
    } else {
        flyHeight = 0;
        SetFlyOffset({});
    }
    isFly = flies;
}

void MoveableObject::OnLateFrame() {
    if (!isFly || !(flyHeight > 0)) return;
    const Vector3 position = GetTransform().GetPosition();
    const float ground = Height(GameLayers::Walkable, position);
    if (ground == noGround) return;
    flyHeight = std::max(flyHeight, ground + min_fly_height);
    fly_offset = {0, flyHeight - ground, 0};
    Place(position - Vector3(offset.x, 0, offset.z), true);    // `Place` adds x and z again
}

// ---- Other functions

bool MoveableObject::CheckCanClimb(float rayOffsetY, float rayDistance) const {
    const Vector3 ahead = Normalized(GetTransform().GetForward());
    const Vector3 start = GetTransform().GetPosition() - ahead * (rayDistance / 2) + up * rayOffsetY;
    return Physics::Raycast({start, ahead}, rayDistance, SolidLayers()).has_value();
}

void MoveableObject::Reset() {
    OnFlyingRoad = moving = rotating = isFly = false;
    SetCheckWater(false);
    isInWater = isAutoRotate = false;
    offset = fly_offset = {};
    lift = 0;
    moveCallback = rotateCallback = nullptr;
    enterWaterCallBack = nullptr;
}

}    // namespace client
