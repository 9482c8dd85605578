#pragma once

#include "actors/mounts/Follower.h"

namespace client {

/// Keeps its object beside another one, wherever that goes.
class AttachTransform final : public Component, public Follower {
public:
    static void Describe();

    Ref<Transform> target;
    Vector3 offset;              // turns with the target, whatever its scale
    Vector3 rotation;            // after the target's, in degrees
    bool KeepRoation = false;    // then offset and rotation are those of the world

    /// Goes there now, and not only with the late calls.
    void UpdateImmediately();
    void OnLateFrame() override { Follow(); }

    /// The same step for others who stay beside something.
    static void Place(Transform& self, const Transform& target, Vector3 offset, Vector3 rotation, bool keepsRotation);

private:
    const Transform* GetLeader() const override { return IsActiveAndEnabled() ? target.Get() : nullptr; }
    void GoAlong() override { UpdateImmediately(); }
};

}    // namespace client
