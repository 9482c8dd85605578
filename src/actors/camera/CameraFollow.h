#pragma once

#include "core/Client.h"
#include "engine/audio/AudioListener.h"
#include "engine/base/Callback.h"
#include "engine/object/SceneObject.h"
#include "engine/tween/Tweener.h"

namespace client {

class AttachTransform;

/// The camera of the game's world. It looks at its target from a ball around it, where swipes turn it and pinches bring it nearer:
///     local follow = CameraFollow.Bind(rig)    -- the camera itself is on a child of the rig
///     follow.Target = hero.transform
///     follow:SwipeManual(swipe.x, swipe.y)
/// It glides after what is wanted of it, comes closer while a big building hides the target, and stays above ground and water.
class CameraFollow final : public Component {
public:
    static void Describe();
    /// That of the object, which gets one if need be.
    static CameraFollow* Bind(SceneObject& go) { return go.GetOrAddComponent<CameraFollow>(); }

    Vector3 TargetOffset;    // from the target to what it looks at, along the axes of the world
    bool AllowRotation = false, AllowXRotation = false, AllowYRotation = false;    // swipes: at all, up and down, around
    Vector2 OriginAngle{36, 10};                                                   // pitch and yaw at the start, in degrees
    Vector2 RotationSensitivity{5, 5};                                             // of pitch and yaw to swipes
    float MinPitchAngle = 15, MaxPitchAngle = 55;
    float RotationSmoothing = 45;    // degrees before the wanted direction from which on it slows down
    float RotationSpeed = 90;        // degrees a second
    bool AllowZoom = true;
    float MaxDistance = 16, MinDistance = 1;
    float ZoomSmoothing = 10;               // higher is tighter
    float yawAngleMax = 360;                // how far around it goes, half of it to each side; 360 is without an end
    float AutoRotationThreshold = 0.85f;    // the cosine between its direction and the target's below which it turns by itself
    bool autoRotation = false;              // it goes behind a target that walks to the side
    float _RotationSpeedXScale = 1;         // of the pitch alone
    bool stopCameraUpdate = false;          // it stays where it is
    Ref<AudioListener> audioListener;       // is taken along to the target

    const Ref<Transform>& GetTarget() const { return target; }
    void SetTarget(const Ref<Transform>& newTarget);
    /// The wanted one: the camera glides there. No limits hold for it. While a big building is in the way it is shorter than what was
    /// last set, and comes back to that.
    float GetDistance() const { return distance; }
    void SetDistance(float newDistance);
    void SetDistanceChangeCallback(const Callback<void()>& callback) { onDistanceChangeHandle = callback; }
    float GetFieldOfView() const { return fieldOfView; }
    void SetFieldOfView(float degrees);
    Tweener& TweenFieldOfView(float endValue, float duration);

    // What the fingers did, in pixels.
    void Swipe(float x, float y);
    void SwipeManual(float x, float y);    // followed almost at once
    void Pinch(float delta);
    /// Brings what is wanted back within the limits, after those have changed.
    void ClampRotationAndDistance();
    /// Turns smoothly to that pitch and yaw.
    void ChangeAngle(Vector2 newAngle);

    void MoveToTarget();
    void SyncRotation();
    void MoveToTargetImmediate();
    void SyncImmediate();
    /// It is where it is wanted now, without any gliding.
    void SyncImmediateTransform();
    /// It looks at that object from now on, and destroys it in the end; without one it makes its own.
    void CreateFocalPoint(const Ref<SceneObject>& focal_point);

    /// For a signal of a cutscene: freezes the camera where it hangs on the cutscene's, and frees it the next time.
    void OnAttachCameraSignal();

    void OnCreated() override;
    void OnStart() override;
    void OnFrame() override;
    void OnLateFrame() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    void SyncFieldOfView();
    void ChangeDistance(float newDistance);
    void TellDistance();
    void ForgetAutoRotation() { lastNor = lastAngle = lateCorrect = 0; }
    void UpdateAutoRotation();

    void UpdateCacheTransform();
    void TurnToAngle();
    void KeepInSight(Vector3 focus, Vector3 direction);

    Ref<Transform> target;
    float fieldOfView = 45;
    float _RotationSmoothing = 45, _RotationSpeed = 90;    // those that hold at the moment

    Ref<Transform> cameraTransform;
    Ref<AttachTransform> attachTransform;
    Ref<SceneObject> focalPoint;
    float oldDistance = 0;    // the present distance and rotation, on their way to the wanted ones
    Quaternion oldRotation = noRotation;
    Vector2 angle;                                // wanted pitch and yaw
    Vector3 freeCameraLocalPosition{0, 0, -3};    // of the camera on its rig while this is off

    float lastNor = 0;        // the side to which it turns by itself; 0: it does not
    float lastAngle = 0;      // the cosine then
    float lateCorrect = 0;    // seconds that it has waited to turn to the other side

    float preferDistance = 0;    // the one that was wanted before a building came between; 0: none did
    float PreferZoomSmoothing = 10;
    Callback<void()> onDistanceChangeHandle;
    bool isTellingDistance = false;
    float distance = 16;
};

}    // namespace client
