#pragma once

#include "core/Client.h"
#include "engine/object/Transform.h"

namespace client {

/// Turns its object smoothly until it looks at another one.
class CameraForward final : public Component {
public:
    static void Describe();
    Vector3 offset{0.0f};       // from the focus, in world space
    Ref<Transform> focus;       // null: does not turn
    float SlerpSpeed = 0.5f;    // the part of the remaining turn that is made in a second
    void OnLateFrame() override;

    /// The same step, for other cameras that look at a place.
    static void Turn(Transform& self, Vector3 place, float speed);
};

}    // namespace client
