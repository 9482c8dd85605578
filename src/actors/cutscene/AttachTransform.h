#pragma once

#include "actors/mounts/Follower.h"

namespace client {

/// Makes its object follow another one at an offset.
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

    /// Places `self` relative to `target` once; also used by other components that follow an object.
    static void Place(Transform& self, const Transform& target, Vector3 offset, Vector3 rotation, bool keepsRotation);

private:
    const Transform* GetLeader() const override { return IsActiveAndEnabled() ? target.Get() : nullptr; }
    void MoveToLeader() override { UpdateImmediately(); }
};

}    // namespace client
