#pragma once

#include "core/Client.h"
#include "engine/audio/AudioListener.h"
#include "engine/base/Callback.h"
#include "engine/object/SceneObject.h"
#include "engine/tween/Tweener.h"

namespace client {

class AttachTransform;

/// The camera of the game's world. It orbits its target; swipes turn it, and pinches change its distance:
///     local follow = CameraFollow.Bind(rig)    -- the camera itself is on a child of the rig
///     follow.Target = hero.transform
///     follow:SwipeManual(swipe.x, swipe.y)
/// It moves smoothly, comes closer while a big building hides the target, and stays above ground and water.
class CameraFollow final : public Component {
public:
    static void Describe();
    /// Returns the object's `CameraFollow`, and adds one if it has none.
    static CameraFollow* Bind(SceneObject& go) { return go.GetOrAddComponent<CameraFollow>(); }

    Vector3 TargetOffset;    // from the target to the focal point, in the target's axes
    bool AllowRotation = false, AllowXRotation = false, AllowYRotation = false;    // by swipes: at all, pitch, yaw
    Vector2 OriginAngle{36, 10};                                                   // pitch and yaw at the start, in degrees
    Vector2 RotationSensitivity{5, 5};                                             // how strongly swipes change pitch and yaw
    float MinPitchAngle = 15, MaxPitchAngle = 55;
    float RotationSmoothing = 45;    // the angle to the wanted direction, in degrees, below which it slows down
    float RotationSpeed = 90;        // degrees a second
    bool AllowZoom = true;
    float MaxDistance = 16, MinDistance = 1;
    float ZoomSmoothing = 10;               // higher is tighter
    float yawAngleMax = 360;                // range of the yaw, half of it to each side; 360 is unlimited
    float AutoRotationThreshold = 0.85f;    // turns by itself while the cosine to the target's direction is below this
    bool autoRotation = false;              // turns behind a target that walks to the side
    float _RotationSpeedXScale = 1;         // scales the speed of the pitch alone
    bool stopCameraUpdate = false;          // freezes the camera
    Ref<AudioListener> audioListener;       // moved along with the target

    const Ref<Transform>& GetTarget() const { return target; }
    void SetTarget(const Ref<Transform>& newTarget);
    /// The wanted distance, which the camera approaches smoothly. It is not limited. While a big building is in the way, it is
    /// shorter than the distance set last, and returns to that afterwards.
    float GetDistance() const { return distance; }
    void SetDistance(float newDistance);
    void SetDistanceChangeCallback(const Callback<void()>& callback) { onDistanceChangeHandle = callback; }
    float GetFieldOfView() const { return fieldOfView; }
    void SetFieldOfView(float degrees);
    Tweener& TweenFieldOfView(float endValue, float duration);

    // Input from fingers, in pixels.
    void Swipe(float x, float y);
    void SwipeManual(float x, float y);    // turns almost without a delay
    void Pinch(float delta);
    /// Brings the wanted angles and distance back within the limits after these have changed.
    void ClampRotationAndDistance();
    /// Turns smoothly to this pitch and yaw.
    void ChangeAngle(Vector2 newAngle);

    void MoveToTarget();
    void SyncRotation();
    void MoveToTargetImmediate();
    void SyncImmediate();
    /// Jumps to the wanted place at once.
    void SyncImmediateTransform();
    /// The camera looks at this object, and destroys it at its own end. Without one it creates its own.
    void CreateFocalPoint(const Ref<SceneObject>& focal_point);

    /// For a signal of a cutscene: the first call freezes the camera at the place where it is attached to the cutscene's, the
    /// next one releases it.
    void OnAttachCameraSignal();

    void OnCreated() override;
    void OnStart() override;
    void OnFrame() override;
    void OnLateFrame() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    void SyncFieldOfView();
    void ChangeDistance(float newDistance);
    void NotifyDistance();
    void ResetAutoRotation() { lastNor = lastAngle = lateCorrect = 0; }
    void UpdateAutoRotation();

    void UpdateCacheTransform();
    void TurnToAngle();
    void KeepInSight(Vector3 focus, Vector3 direction);

    Ref<Transform> target;
    float fieldOfView = 45;
    float _RotationSmoothing = 45, _RotationSpeed = 90;    // the values in use

    Ref<Transform> cameraTransform;
    Ref<AttachTransform> attachTransform;
    Ref<SceneObject> focalPoint;
    float oldDistance = 0;    // the current distance and rotation, on their way to the wanted ones
    Quaternion oldRotation = noRotation;
    Vector2 angle;                                // wanted pitch and yaw
    Vector3 freeCameraLocalPosition{0, 0, -3};    // of the camera on its rig while this component is disabled
    Ref<Transform> freeCamera;                    // the camera that was moved there
    Vector3 usualCameraLocalPosition;             // where it was before

    float lastNor = 0;        // the side to which it turns by itself: 1, -1, or 0 if it does not
    float lastAngle = 0;      // the cosine at that time
    float lateCorrect = 0;    // seconds spent waiting to turn to the other side

    float preferDistance = 0;    // the wanted distance before a building came in between; 0 if none did
    float PreferZoomSmoothing = 10;
    Callback<void()> onDistanceChangeHandle;
    bool isNotifyingDistance = false;
    float distance = 16;
};

}    // namespace client
