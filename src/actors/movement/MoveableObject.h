#pragma once

#include "core/Client.h"
#include "engine/base/Callback.h"
#include "engine/object/Transform.h"

namespace client {

/// Walks and turns its object, and keeps it on the ground:
///     hero:GetComponent("MoveableObject"):MoveTo(12, 0, 3, 2.2)    -- metres a second
/// The ground is what lies on the layer "Walkable", the surface of the water where that is deep, or the road of the flyers; the
/// object stands `SetOffset` above it. All of it goes by real time, so with the time scale 0 it walks on. A callback comes once
/// the object is at its new place: 1 for "arrived", 0 for "stopped". It may send the object on or destroy it.
class MoveableObject final : public Component {
public:
    static void Describe();

    enum class AUTO_ROTATE_AXIS { ARA_X, ARA_Y, ARA_Z };
    using StateCallback = Callback<void(int)>;

    bool OnFlyingRoad = false;

    void MoveTo(Vector3 target, float speed);
    void StopMove();
    bool IsMoving() const { return moving; }
    void SetMoveCallback(const StateCallback& callback) { moveCallback = callback; }

    /// Turns towards a place: `speed` is the part of the way a second, so it slows down at the end.
    void RotateTo(Vector3 target, float speed);
    void StopRotate();
    void SetRotateCallback(const StateCallback& callback) { rotateCallback = callback; }

    // At once; a place without ground keeps the height that is given.
    void SetPosition(Vector3 position);
    void SetRotation(Vector3 degrees) { GetTransform().SetEuler(degrees); }
    void SetRotationOffset(Vector3 degrees);
    void SetRotationX(float degrees);
    /// Puts it on the ground anew where it is. What the offsets say for x and z counts each time.
    void UpdatePosition();
    void SetOffset(Vector3 newOffset);
    void SetFlyOffset(Vector3 newOffset);

    /// Whether it stays on the surface of the water; it does so where the water is deeper than `WaterHeight`.
    bool CheckWater() const { return checkWater; }
    void SetCheckWater(bool isChecked);
    float WaterHeight() const { return waterHeight; }
    void SetWaterHeight(float depth);
    bool IsInWater() const { return isInWater; }
    /// Called at once, and then whenever it gets into the water or out of it.
    void SetEnterWaterCallBack(const Callback<void(bool)>& callback);

    /// Flies at a height of the world, and higher where the ground comes too near. Over a hole it keeps its height.
    bool IsFly() const { return isFly; }
    void SetIsFly(bool flies);
    void SetFlyHeight(float height) { flyHeight = height; }
    float MinFlyHeight() const { return min_fly_height; }
    void SetMinFlyHeight(float height) { min_fly_height = height; }

    /// Spins by so many degrees a frame while it neither walks nor turns. The axis is a number of `AUTO_ROTATE_AXIS`.
    void SetAutoRotate(bool rotates, float speed, int axis);

    /// How high the ground is there; minus infinity without any. All zeros stand for the object's own place, also for those who
    /// put it somewhere: to get it to the middle of the world, give some height.
    float HeightByMask(LayerMask layers, Vector3 position) const;
    float Height(int layer, Vector3 position) const;
    /// The place on the ground, or on the water, below or above a place.
    Vector3 FixToGround(Vector3 position);
    /// Whether there is something to climb ahead.
    bool CheckCanClimb(float rayOffsetY, float rayDistance) const;

    /// As new, for the next one who uses the object.
    void Reset();

    void OnFrame() override;
    void OnLateFrame() override;

private:
    struct Ground {
        float height;
        bool isWater;
    };
    Ground FindGround(Vector3 position) const;
    void NoteWater(bool isNowInWater);
    void Place(Vector3 position, bool isLifted);
    void Walk();
    void Turn();
    void Spin();

    bool rotating = false;
    Quaternion rotateTarget = noRotation;
    float rotateSpeed = 0;
    StateCallback rotateCallback;

    bool moving = false;
    Vector3 moveTarget;
    float moveSpeed = 0;
    StateCallback moveCallback;

    Vector3 offset, fly_offset;
    float lift = 0;    // the part of its height that comes from the offsets

    bool checkWater = false;
    float waterHeight = 0;
    bool isInWater = false;
    Callback<void(bool)> enterWaterCallBack;

    bool isFly = false;
    float flyHeight = 0;    // of the world, not above the ground
    float min_fly_height = 2;

    bool isAutoRotate = false;
    float autoRotateSpeed = 0;
    AUTO_ROTATE_AXIS autoRotateAxis = AUTO_ROTATE_AXIS::ARA_Y;
    Vector3 spunAngles;    // that the last spin has set, and what they make
    Quaternion spunRotation = noRotation;
};

}    // namespace client
