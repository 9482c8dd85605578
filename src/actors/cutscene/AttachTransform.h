#pragma once

#include "core/Client.h"
#include "engine/object/Transform.h"

namespace client {

/// Keeps its object beside another one, wherever that goes.
class AttachTransform final : public Component {
public:
    static void Describe();

    Ref<Transform> target;
    Vector3 offset;              // turns with the target, whatever its scale
    Vector3 rotation;            // after the target's, in degrees
    bool KeepRoation = false;    // then offset and rotation are those of the world

    /// Goes there now, and not only with the late calls.
    void UpdateImmediately();
    void OnLateFrame() override { UpdateImmediately(); }

    /// The same step for others who stay beside something.
    static void Place(Transform& self, const Transform& target, Vector3 offset, Vector3 rotation, bool keepsRotation);
};

}    // namespace client
