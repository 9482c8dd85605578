#pragma once

#include "core/Client.h"
#include "engine/base/Callback.h"
#include "engine/object/Transform.h"

namespace client {

/// Walks and turns its object, and keeps it on the ground:
///     hero:GetComponent("MoveableObject"):MoveTo(12, 0, 3, 2.2)    -- metres a second
/// The ground is the layer "Walkable", the surface of deep water, or the layer of the flying road. The object is placed
/// `SetOffset` above it. Everything runs in real time, so the object also walks at time scale 0. The callbacks get 1 on arrival
/// and 0 when stopped. They are called after the object has been moved, and may start another walk or destroy the object.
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

    /// Turns towards a place. `speed` is the part of the remaining turn that is made in a second, so the turn slows down at its
    /// end.
    void RotateTo(Vector3 target, float speed);
    void StopRotate();
    void SetRotateCallback(const StateCallback& callback) { rotateCallback = callback; }

    // These take effect at once. Where there is no ground, the given height is kept.
    void SetPosition(Vector3 position);
    void SetRotation(Vector3 degrees) { GetTransform().SetEuler(degrees); }
    void SetRotationOffset(Vector3 degrees);
    void SetRotationX(float degrees);
    /// Places the object on the ground again. Each call adds the x and z of the offsets once more.
    void UpdatePosition();
    void SetOffset(Vector3 newOffset);
    void SetFlyOffset(Vector3 newOffset);

    /// Whether the object stays on the surface of water that is deeper than `WaterHeight`.
    bool CheckWater() const { return checkWater; }
    void SetCheckWater(bool isChecked);
    float WaterHeight() const { return waterHeight; }
    void SetWaterHeight(float depth);
    bool IsInWater() const { return isInWater; }
    /// Called at once with the current state, and then whenever the object enters or leaves the water.
    void SetEnterWaterCallBack(const Callback<void(bool)>& callback);

    /// Flies at a constant height of the world, and higher where the ground is too near. Where there is no ground, it keeps its
    /// height.
    bool IsFly() const { return isFly; }
    void SetIsFly(bool flies);
    void SetFlyHeight(float height) { flyHeight = height; }
    float MinFlyHeight() const { return min_fly_height; }
    void SetMinFlyHeight(float height) { min_fly_height = height; }

    /// Spins by `speed` degrees a frame while the object neither walks nor turns. `axis` is a number of `AUTO_ROTATE_AXIS`.
    void SetAutoRotate(bool rotates, float speed, int axis);

    /// The height of the ground at a position, or minus infinity without any. The position (0, 0, 0) means the object's own.
    float HeightByMask(LayerMask layers, Vector3 position) const;
    float Height(int layer, Vector3 position) const;
    /// Returns the position on the ground, or on the water, above or below the given one.
    Vector3 FixToGround(Vector3 position);
    /// Whether there is something to climb in front of the object.
    bool CheckCanClimb(float rayOffsetY, float rayDistance) const;

    /// Resets the component before the object is reused.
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
    float lift = 0;    // the part of the object's height that comes from the offsets

    bool checkWater = false;
    float waterHeight = 0;
    bool isInWater = false;
    Callback<void(bool)> enterWaterCallBack;

    bool isFly = false;
    float flyHeight = 0;    // in world space, not above the ground
    float min_fly_height = 2;

    bool isAutoRotate = false;
    float autoRotateSpeed = 0;
    AUTO_ROTATE_AXIS autoRotateAxis = AUTO_ROTATE_AXIS::ARA_Y;
    Vector3 spunAngles;    // the angles set by the last spin, and the rotation that results from them
    Quaternion spunRotation = noRotation;
};

}    // namespace client
