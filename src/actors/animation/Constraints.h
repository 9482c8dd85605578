#pragma once

#include "actors/mounts/Follower.h"

namespace client {

/// Stays at a place beside another object, and turns with it.
class FollowConstraint final : public Component, public Follower {
public:
    static void Describe();
    Ref<Transform> target;
    Vector3 offset;      // in the target's space, whatever its scale
    Vector3 rotation;    // after the target's, in degrees
    void OnLateFrame() override { Follow(); }

private:
    const Transform* GetLeader() const override { return IsActiveAndEnabled() ? target.Get() : nullptr; }
    void GoAlong() override;
};

/// Always faces another object.
class LookAtConstraint final : public Component {
public:
    static void Describe();
    Ref<Transform> target;
    void OnLateFrame() override;
};

}    // namespace client
