#pragma once

#include "core/Client.h"
#include "engine/graphics/components/Camera.h"
#include "engine/object/Transform.h"

namespace client {

/// A cutscene's camera that goes where another camera goes, looks at somebody, or both.
class CGAttachCamera final : public Component {
public:
    static void Describe();

    Vector3 offset, rotation;    // as those of `AttachTransform`; the offset also shifts the point that it looks at
    bool KeepRoation = false;
    float SlerpSpeed = 0.5f;    // the part of the way to the focus that it turns in a second

    /// If a camera stands there, ours sees as wide and as far as that one.
    Transform* GetTarget() const { return _target.Get(); }
    void SetTarget(Transform* target);
    Transform* GetFocus() const { return _focus.Get(); }
    void SetFocus(Transform* focus) { _focus = focus; }

    /// Goes there now, and not only with the late calls.
    void UpdateImmediately();

    void OnEnabled() override;
    void OnLateFrame() override { UpdateImmediately(); }
    void OnDisabled() override;

private:
    Ref<Transform> _target, _focus;
    Ref<Camera> m_Camera, m_TargetCamera;
    float fieldOfView = 60, nearClipPlane = 1, farClipPlane = 8000;    // of our camera, until it is disabled
};

}    // namespace client
