#include "actors/camera/CameraFollow.h"

#include "actors/cutscene/AttachTransform.h"
#include "core/FrameOrder.h"
#include "core/util/GameLayers.h"
#include "engine/base/Clock.h"
#include "engine/graphics/components/Camera.h"
#include "engine/object/Describe.h"
#include "engine/physics/Physics.h"
#include "engine/tween/TweenManager.h"
#include "scene/switches/CameraCullObjMgr.h"

namespace client {
namespace {

constexpr float roomBeforeBuilding = 2, roomAboveGround = 1.5f;    // metres
constexpr float secondsBeforeOtherSide = 1.5f;
constexpr float zoomSmoothingBehindBuilding = 20;

/// The shorter way around, in degrees.
float ShortestTurn(float from, float to) {
    const float turn = std::fmod(to - from + 720, 360.0f);
    return turn > 180 ? turn - 360 : turn;
}

}    // namespace

void CameraFollow::Describe() {
    Description<CameraFollow>("CameraFollow")
        .Base<Component>()
        .FrameOrder(frameOrder::camera)
        .Static("Bind", &CameraFollow::Bind)
        .Stored("target", &CameraFollow::target)
        .Property("Target", &CameraFollow::GetTarget, &CameraFollow::SetTarget)
        .Stored("fieldOfView", &CameraFollow::fieldOfView)
        .Property("FieldOfView", &CameraFollow::GetFieldOfView, &CameraFollow::SetFieldOfView)
        .Field("AudioListener", &CameraFollow::audioListener)
        .Field("TargetOffset", &CameraFollow::TargetOffset)
        .Field("AllowRotation", &CameraFollow::AllowRotation)
        .Field("AllowXRotation", &CameraFollow::AllowXRotation)
        .Field("AllowYRotation", &CameraFollow::AllowYRotation)
        .Field("OriginAngle", &CameraFollow::OriginAngle)
        .Stored("RotationSensitivity", &CameraFollow::RotationSensitivity)
        .Stored("MinPitchAngle", &CameraFollow::MinPitchAngle)
        .Stored("MaxPitchAngle", &CameraFollow::MaxPitchAngle)
        .Stored("RotationSmoothing", &CameraFollow::RotationSmoothing)
        .Field("RotationSpeed", &CameraFollow::RotationSpeed)
        .Field("RotationSpeedXScale", &CameraFollow::_RotationSpeedXScale)
        .Stored("AllowZoom", &CameraFollow::AllowZoom)
        .Field("MaxDistance", &CameraFollow::MaxDistance)
        .Stored("MinDistance", &CameraFollow::MinDistance)
        .Field("ZoomSmoothing", &CameraFollow::ZoomSmoothing)
        .Field("yawAngleMax", &CameraFollow::yawAngleMax)
        .Field("AutoRotationThreshold", &CameraFollow::AutoRotationThreshold)
        .Field("AutoRotation", &CameraFollow::autoRotation)
        .Field("StopCameraUpdate", &CameraFollow::stopCameraUpdate)
        .Stored("freeCameraLocalPosition", &CameraFollow::freeCameraLocalPosition)
        .Stored("distance", &CameraFollow::distance)
        .Property("Distance", &CameraFollow::GetDistance, &CameraFollow::SetDistance)
        .Method("SetDistanceChangeCallback", &CameraFollow::SetDistanceChangeCallback)
        .Method("TweenFieldOfView", &CameraFollow::TweenFieldOfView)
        .Method("SwipeManual", &CameraFollow::SwipeManual)
        .Method("Pinch", &CameraFollow::Pinch)
        .Method("ChangeAngle", &CameraFollow::ChangeAngle)
        .Method("MoveToTarget", &CameraFollow::MoveToTarget)
        .Method("SyncRotation", &CameraFollow::SyncRotation)
        .Method("MoveToTargetImmediate", &CameraFollow::MoveToTargetImmediate)
        .Method("SyncImmediate", &CameraFollow::SyncImmediate)
        .Method("SyncImmediateTransform", &CameraFollow::SyncImmediateTransform)
        .Method("CreateFocalPoint", &CameraFollow::CreateFocalPoint, nullptr)
        .Method("OnAttachCameraSignal", &CameraFollow::OnAttachCameraSignal);
}

// ---- Start and end ------------------------------------------------------------------------------------------------

void CameraFollow::OnCreated() { CreateFocalPoint(nullptr); }

void CameraFollow::OnStart() {
    _RotationSmoothing = RotationSmoothing;
    _RotationSpeed = RotationSpeed;
    oldDistance = distance;
    angle = OriginAngle;
    SyncRotation();
    if (focalPoint) {
        const Vector3 focus = focalPoint->GetTransform().GetPosition();
        GetTransform().SetPosition(focus - oldRotation * forward * distance);
        GetTransform().LookAt(focus);
    }
    if (const Camera* camera = owner.GetComponentInChildren<Camera>()) {
        cameraTransform = &camera->GetTransform();
        attachTransform = owner.GetComponent<AttachTransform>();
    }
}

void CameraFollow::OnEnabled() {
    // Something else may have moved the camera since. If it was put back, its position has rounding errors.
    if (freeCamera && glm::distance(freeCamera->GetLocalPosition(), freeCameraLocalPosition) < 0.01f)
        freeCamera->SetLocalPosition(usualCameraLocalPosition);
    freeCamera = nullptr;
}

void CameraFollow::OnDisabled() {
    if (const Camera* camera = owner.GetComponentInChildren<Camera>()) {
        freeCamera = &camera->GetTransform();
        usualCameraLocalPosition = freeCamera->GetLocalPosition();
        freeCamera->SetLocalPosition(freeCameraLocalPosition);
    }
    autoRotation = false;
}

void CameraFollow::OnDestroyed() { Destroy(focalPoint); }

void CameraFollow::OnFrame() {
    if (stopCameraUpdate) return;
    CameraCullObjMgr::Instance().UpdateCull();
    if (target) UpdateAutoRotation();
}

void CameraFollow::OnLateFrame() {
    if (stopCameraUpdate || !target || !focalPoint) return;
    focalPoint->GetTransform().SetPosition(target->GetPosition() + TargetOffset);
    UpdateCacheTransform();
    if (audioListener && target) audioListener->GetTransform().SetPosition(target->GetPosition());
}

void CameraFollow::OnAttachCameraSignal() {
    if (std::exchange(stopCameraUpdate, !stopCameraUpdate)) return;
    if (!attachTransform) return;
    attachTransform->SetEnabled(true);
    attachTransform->target = cameraTransform;
}

// ---- Target --------------------------------------------------------------------------------------------------------

void CameraFollow::SetTarget(const Ref<Transform>& newTarget) {
    if (newTarget && newTarget == target) return;
    target = newTarget;
    MoveToTarget();
}

void CameraFollow::CreateFocalPoint(const Ref<SceneObject>& focal_point) {
    if (!focal_point || focal_point != focalPoint) Destroy(focalPoint);
    focalPoint = focal_point;
    if (!focalPoint) {
        focalPoint = &SceneObject::Create("CamerafocalPoint");
        focalPoint->isKeptAcrossScenes = true;    // this component destroys it, and may itself be kept
    }
    MoveToTarget();
}

void CameraFollow::MoveToTarget() {
    if (target && focalPoint)
        focalPoint->GetTransform().SetPosition(target->GetPosition() + target->GetRotation() * TargetOffset);
}

void CameraFollow::SyncRotation() { oldRotation = FromEuler({angle, 0}); }

void CameraFollow::MoveToTargetImmediate() {
    MoveToTarget();
    SyncRotation();
    oldDistance = distance;
}

void CameraFollow::SyncImmediate() {
    if (!target) return;
    MoveToTarget();
    ResetAutoRotation();
}

void CameraFollow::SyncImmediateTransform() {
    ResetAutoRotation();
    MoveToTargetImmediate();
    UpdateCacheTransform();
}

// ---- Lens and distance ---------------------------------------------------------------------------------------------

void CameraFollow::SetFieldOfView(float degrees) {
    if (std::exchange(fieldOfView, degrees) != degrees) SyncFieldOfView();
}

void CameraFollow::SyncFieldOfView() {
    if (Camera* camera = owner.GetComponentInChildren<Camera>()) camera->fieldOfView = fieldOfView;
}

Tweener& CameraFollow::TweenFieldOfView(float endValue, float duration) {
    return TweenManager::To([self = Ref<CameraFollow>(this)] { return self ? self->fieldOfView : 0; },
                            [self = Ref<CameraFollow>(this)](float degrees) {
                                if (!self) return;
                                self->fieldOfView = degrees;
                                self->SyncFieldOfView();
                            },
                            endValue, duration);
}

void CameraFollow::SetDistance(float newDistance) {
    // A listener may set a distance that it derived from the one shortened by a building. That is not the player's choice.
    if (preferDistance > 0 && newDistance > 0 && !isNotifyingDistance) preferDistance = newDistance;
    ChangeDistance(newDistance);
}

void CameraFollow::ChangeDistance(float newDistance) {
    distance = newDistance;
    NotifyDistance();
}

/// A listener may call `SetDistance`; it is not notified of its own change.
void CameraFollow::NotifyDistance() {
    if (!onDistanceChangeHandle || isNotifyingDistance) return;
    struct Notifying {
        bool& isNotifying;
        explicit Notifying(bool& isNotifying) : isNotifying(isNotifying) { isNotifying = true; }
        ~Notifying() { isNotifying = false; }    // also when a script throws
    } const notifying(isNotifyingDistance);
    onDistanceChangeHandle();
}

void CameraFollow::ClampRotationAndDistance() {
    distance = std::min(std::max(distance, MinDistance), MaxDistance);
    NotifyDistance();
    angle.x = std::min(std::max(angle.x, MinPitchAngle), MaxPitchAngle);
}

// ---- Turning -------------------------------------------------------------------------------------------------------

void CameraFollow::Swipe(float x, float y) {
    if (!AllowRotation || !std::isfinite(x + y)) return;
    _RotationSmoothing = RotationSmoothing;
    _RotationSpeed = RotationSpeed;
    if (AllowXRotation) {
        // When the camera is at its lowest pitch, an upward or downward swipe zooms instead.
        const bool canZoom =
            AllowZoom && ((y > 0 && distance - MinDistance > 0.01f) || (y < 0 && MaxDistance - distance > 0.01f));
        if (angle.x - MinPitchAngle <= 0.1f && canZoom)
            Pinch(2 * y);
        else
            angle.x = std::min(std::max(angle.x - RotationSensitivity.x * y * 0.1f, MinPitchAngle), MaxPitchAngle);
    }
    if (AllowYRotation && yawAngleMax != 0) {
        angle.y += RotationSensitivity.y * x * 0.1f;
        if (yawAngleMax < 360) angle.y = std::min(std::max(angle.y, -yawAngleMax / 2), yawAngleMax / 2);
    }
}

void CameraFollow::SwipeManual(float x, float y) {
    Swipe(x, y);
    _RotationSmoothing = 180;
    _RotationSpeed = 1800;
}

void CameraFollow::Pinch(float delta) {
    if (!AllowZoom || !std::isfinite(delta)) return;
    distance -= delta * 0.03f;
    NotifyDistance();
    distance = std::min(std::max(distance, MinDistance), MaxDistance);
    NotifyDistance();
}

void CameraFollow::ChangeAngle(Vector2 newAngle) {
    OriginAngle = angle = newAngle;
    ResetAutoRotation();
    _RotationSmoothing = RotationSmoothing;
    _RotationSpeed = RotationSpeed;
}

/// Turns behind a target that walks to the side. A delay before changing sides keeps the camera calm if the target turns back and
/// forth.
void CameraFollow::UpdateAutoRotation() {
    if (!autoRotation) return ResetAutoRotation();
    if (!AllowYRotation) return;
    const Vector3 way = target->GetPosition() - GetTransform().GetPosition(), ahead = target->GetForward();
    const float cosine = glm::dot(Normalized(way), ahead);
    if (cosine >= AutoRotationThreshold) return;
    const float side = way.x * ahead.z - way.z * ahead.x < 0 ? 1 : -1;
    if (lastNor != 0 && lastNor != side) {
        lateCorrect += Clock::FrameTime();
        if (lateCorrect < secondsBeforeOtherSide) return;
    }
    lastNor = side;
    lastAngle = cosine;
    lateCorrect = 0;
    Swipe(side * Clock::FrameTime() * 50, 0);
}

// ---- Position of each frame ----------------------------------------------------------------------------------------

void CameraFollow::UpdateCacheTransform() {
    if (!focalPoint) return;
    TurnToAngle();
    // `Lerp` clamps the factor to 1; in long frames the distance would otherwise overshoot more and more.
    oldDistance = Lerp(oldDistance, distance, Clock::FrameTime() * ZoomSmoothing * 0.5f);

    const Vector3 focus = focalPoint->GetTransform().GetPosition();
    Vector3 place = focus - oldRotation * forward * oldDistance;
    KeepInSight(focus, Normalized(place - focus));

    const LayerMask ground = GameLayers::MaskOf({GameLayers::Walkable, GameLayers::Water});
    if (const auto hit = Physics::Raycast({{place.x, 1000, place.z}, -up}, 2000, ground))
        place.y = std::max(place.y, hit->point.y + roomAboveGround);

    if (!IsFinite(place)) {
        // A NaN or an infinite value came in. If it stayed, the camera could never move again.
        SyncRotation();
        oldDistance = distance;
        return;
    }
    GetTransform().SetPosition(place);
    GetTransform().LookAt(focus);
}

/// Pitch and yaw each turn the shorter way, at full speed while the angle is large.
void CameraFollow::TurnToAngle() {
    const Quaternion wanted = FromEuler({angle, 0});
    const float seconds = std::max(Angle(wanted, oldRotation), _RotationSmoothing) / _RotationSpeed;
    const float part = Clock::FrameTime() / seconds;
    const Vector3 from = ToEuler(oldRotation), to = ToEuler(wanted);
    oldRotation = FromEuler({from.x + ShortestTurn(from.x, to.x) * Clamp01(part * _RotationSpeedXScale),
                             from.y + ShortestTurn(from.y, to.y) * Clamp01(part), from.z});
}

/// Moves closer while a big building hides the target, and back afterwards.
void CameraFollow::KeepInSight(Vector3 focus, Vector3 direction) {
    const float length = (preferDistance > 0 ? preferDistance : distance) + roomBeforeBuilding;
    if (const auto hit = Physics::Raycast({focus, direction}, length, GameLayers::MaskOf({GameLayers::BigBuilding}))) {
        if (preferDistance == 0) preferDistance = distance;
        // Right at a wall there is less room than `roomBeforeBuilding`, but the camera never enters the building.
        const float way = glm::distance(focus, hit->point);
        ChangeDistance(std::max(way - roomBeforeBuilding, std::min(way / 2, 1.0f)));
    } else if (preferDistance > 0) {
        PreferZoomSmoothing = ZoomSmoothing;
        ZoomSmoothing = zoomSmoothingBehindBuilding;
        ChangeDistance(preferDistance);
    }
    if (preferDistance == distance && std::abs(oldDistance - distance) <= 0.05f) {
        preferDistance = 0;
        ZoomSmoothing = PreferZoomSmoothing;
    }
}

}    // namespace client
