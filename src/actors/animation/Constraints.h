#pragma once

#include "actors/mounts/Follower.h"

namespace client {

/// Keeps its object at an offset from another one, and turns with it.
class FollowConstraint final : public Component, public Follower {
public:
    static void Describe();
    Ref<Transform> target;
    Vector3 offset;      // in the target's space, without its scale
    Vector3 rotation;    // in degrees, applied after the target's rotation
    void OnLateFrame() override { Follow(); }

private:
    const Transform* GetLeader() const override { return IsActiveAndEnabled() ? target.Get() : nullptr; }
    void MoveToLeader() override;
};

/// Always faces another object.
class LookAtConstraint final : public Component {
public:
    static void Describe();
    Ref<Transform> target;
    void OnLateFrame() override;
};

}    // namespace client
