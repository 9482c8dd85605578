/*
 * Lets a cutscene's camera copy the place and lens of a target, then turns it towards a focus;
 * either may be missing. Enabling saves the camera's own lens values, and disabling restores them
 * and drops the target, so the target has to be set again after that.
 */
#include "actors/cutscene/CGAttachCamera.h"

#include "actors/camera/CameraForward.h"
#include "actors/cutscene/AttachTransform.h"
#include "core/FrameOrder.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace client {

void CGAttachCamera::Describe() {
    Description<CGAttachCamera>("CGAttachCamera")
        .Base<Component>()
        .FrameOrder(frameOrder::attachedCamera)
        .Stored("_target", &CGAttachCamera::_target)
        .Stored("_focus", &CGAttachCamera::_focus)
        .Property("target", &CGAttachCamera::GetTarget, &CGAttachCamera::SetTarget)
        .Property("Focus", &CGAttachCamera::GetFocus, &CGAttachCamera::SetFocus)
        .Field("offset", &CGAttachCamera::offset)
        .Field("rotation", &CGAttachCamera::rotation)
        .Field("KeepRoation", &CGAttachCamera::KeepRoation)
        .Field("SlerpSpeed", &CGAttachCamera::SlerpSpeed)
        .Method("UpdateImmediately", &CGAttachCamera::UpdateImmediately);
}

void CGAttachCamera::SetTarget(Transform* target) {
    _target = target;
    // The found camera belongs to the old target; null makes the next update look for the new
    // one's.
    m_TargetCamera = nullptr;
}

void CGAttachCamera::OnEnabled() {
    m_Camera = owner.GetComponent<Camera>();
    if (!m_Camera) return;
    fieldOfView = m_Camera->fieldOfView;
    nearClipPlane = m_Camera->nearPlane;
    farClipPlane = m_Camera->farPlane;
}

void CGAttachCamera::OnDisabled() {
    SetTarget(nullptr);
    if (!m_Camera) return;
    m_Camera->fieldOfView = fieldOfView;
    m_Camera->nearPlane = nearClipPlane;
    m_Camera->farPlane = farClipPlane;
}

void CGAttachCamera::UpdateImmediately() {
    if (_target) {
        AttachTransform::Place(GetTransform(), *_target, offset, rotation, KeepRoation);
        // A target without a camera is searched again at each update, so a camera added later is
        // still found.
        if (!m_TargetCamera) m_TargetCamera = _target->owner.GetComponent<Camera>();
        if (m_TargetCamera && m_Camera) {
            m_Camera->fieldOfView = m_TargetCamera->fieldOfView;
            m_Camera->nearPlane = m_TargetCamera->nearPlane;
            m_Camera->farPlane = m_TargetCamera->farPlane;
        }
    }
    // Comes after the placing, which sets the rotation outright and would undo this turn.
    if (_focus) CameraForward::Turn(GetTransform(), _focus->GetPosition() + offset, SlerpSpeed);
}

}    // namespace client
