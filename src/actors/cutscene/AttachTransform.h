#pragma once

#include "actors/mounts/Follower.h"

namespace client {

/// Keeps its object at an offset from another one as that one moves.
class AttachTransform final : public Component, public Follower {
public:
    static void Describe();

    Ref<Transform> target;
    Vector3 offset;              // in the target's space, without its scale
    Vector3 rotation;            // in degrees, applied after the target's rotation
    bool KeepRoation = false;    // true: offset and rotation are in world space

    /// Moves now instead of waiting for the late update.
    void UpdateImmediately();
    void OnLateFrame() override { Follow(); }

    /// The same step, for other components that stay beside an object.
    static void Place(Transform& self, const Transform& target, Vector3 offset, Vector3 rotation, bool keepsRotation);

private:
    const Transform* GetLeader() const override { return IsActiveAndEnabled() ? target.Get() : nullptr; }
    void MoveToLeader() override { UpdateImmediately(); }
};

}    // namespace client
