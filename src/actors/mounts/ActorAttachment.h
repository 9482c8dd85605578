#pragma once

#include "actors/mounts/Follower.h"
#include "engine/animation/Animator.h"

namespace client {

/// A component of a figure that knows its attachment points, and lets it ride:
///     hero:GetComponent("ActorAttachment"):AddMount(pony)
/// The rider sits on the mount's child "mount_point", or stands there if the mount is one to fight from. Each frame the rider is
/// placed after the mount has moved, so both should be children of the object that walks. The mount's animator gets the rider's
/// parameters "status" and "speed", and its controller turns them into a gait.
class ActorAttachment final : public Component, public Follower {
public:
    static void Describe();

    std::vector<Ref<Transform>> attachPoints;
    bool enable = true;    // sets the trigger "MountDown" of the rider's animator at dismounting

    int Prof() const { return prof; }
    /// Returns the figure itself if there is no point with this number.
    Transform* GetAttachPoint(int index) const;

    // Each replaces the current mount. If the named point does not exist, the rider sits at the mount's origin.
    void AddMount(SceneObject* newMount) { AddMountByName(newMount, usualPoint); }
    void AddMountByName(SceneObject* newMount, std::string_view pointName);
    void AddFightMount(SceneObject* newMount) { AddFightMountByName(newMount, usualPoint); }
    void AddFightMountByName(SceneObject* newMount, std::string_view pointName);
    void RemoveMount();
    SceneObject* GetMount() const { return mount.Get(); }
    bool HasMount() const { return mount != nullptr; }

    /// Called by events of clips: makes the next frame a step of a jump onto the mount or off it. 1 moves slowly at a constant
    /// height, 2 fast, 3 at once.
    void JumpUp(int state);

    void OnCreated() override;
    void OnStart() override;
    void OnLateFrame() override { Follow(); }

private:
    static constexpr std::string_view usualPoint = "mount_point";
    static const NameHash AnimationIDStatus, AnimationIDSpeed, AnimationIDMount;

    void Ride(SceneObject* newMount, std::string_view pointName, bool isForFight);
    const Transform* GetLeader() const override;
    void MoveToLeader() override;
    void KeepPosture();
    void StepOfJump();

    std::int32_t prof = 0;
    Ref<Animator> animator;
    // The animator loses its parameters when it restarts, so the last value of "mount" is kept here. Scripts may set "mount" to
    // false during a ride: the rider then stands.
    bool isSitting = false;
    unsigned animatorEdition = 0;    // of the animator when the value was read or set; a new one means a restart

    bool isRiding = false;    // stays true if the mount is destroyed without `RemoveMount`
    bool isFightMount = false;
    Ref<SceneObject> mount;
    Ref<Animator> mountAnimator;
    Ref<Transform> mountAttach;    // the rider's attachment point that is placed
    Ref<Transform> mountPoint;     // on this point of the mount

    int jumpState = 0;
    Vector3 lastPos, targetPos;
    Vector3 offSet{0, 2, 0};    // from the seat up to where the rider stands
};

}    // namespace client
