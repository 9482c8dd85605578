#pragma once

#include "core/Client.h"
#include "engine/graphics/components/Camera.h"
#include "engine/object/Transform.h"

namespace client {

/// A cutscene's camera that follows another camera, turns to a figure, or both.
class CGAttachCamera final : public Component {
public:
    static void Describe();

    Vector3 offset, rotation;    // as in `AttachTransform`; the offset also shifts the point that the camera looks at
    bool KeepRoation = false;
    float SlerpSpeed = 0.5f;    // the part of the remaining turn to the focus that is made in a second

    /// If the target has a camera, ours takes its field of view and its clip planes.
    Transform* GetTarget() const { return _target.Get(); }
    void SetTarget(Transform* target);
    Transform* GetFocus() const { return _focus.Get(); }
    void SetFocus(Transform* focus) { _focus = focus; }

    /// Moves now instead of waiting for the late update.
    void UpdateImmediately();

    void OnEnabled() override;
    void OnLateFrame() override { UpdateImmediately(); }
    void OnDisabled() override;

private:
    Ref<Transform> _target, _focus;
    Ref<Camera> m_Camera, m_TargetCamera;
    float fieldOfView = 60, nearClipPlane = 1, farClipPlane = 8000;    // our camera's own values, restored when this is disabled
};

}    // namespace client
