#pragma once

#include "actors/mounts/Follower.h"
#include "engine/animation/Animator.h"

namespace client {

/// Stands on a figure, knows the places where things can be attached to it, and lets it ride:
///     hero:GetComponent("ActorAttachment"):AddMount(pony)
/// The rider sits on the child "mount_point" of the mount, or stands there on one that he fights from. He is put there after the
/// mount has moved, every frame, so both best have one parent that walks. The mount gets his parameters "status" and "speed", and its
/// controller makes a gait of them.
class ActorAttachment final : public Component, public Follower {
public:
    static void Describe();

    std::vector<Ref<Transform>> attachPoints;
    bool enable = true;    // his controller gets the trigger "MountDown" when he gets off

    int Prof() const { return prof; }
    /// The figure itself for a number that it does not have.
    Transform* GetAttachPoint(int index) const;

    // Each takes the place of the last mount. Without the point he sits where the mount stands.
    void AddMount(SceneObject* newMount) { AddMountByName(newMount, usualPoint); }
    void AddMountByName(SceneObject* newMount, std::string_view pointName);
    void AddFightMount(SceneObject* newMount) { AddFightMountByName(newMount, usualPoint); }
    void AddFightMountByName(SceneObject* newMount, std::string_view pointName);
    void RemoveMount();
    SceneObject* GetMount() const { return mount.Get(); }
    bool HasMount() const { return mount != nullptr; }

    /// For events of clips: the next frame is one of a jump onto the mount or off it. 1 takes him slowly on one height, 2 fast, 3
    /// at once.
    void JumpUp(int state);

    void OnCreated() override;
    void OnStart() override;
    void OnLateFrame() override { Follow(); }

private:
    static constexpr std::string_view usualPoint = "mount_point";
    static const NameHash AnimationIDStatus, AnimationIDSpeed, AnimationIDMount;

    void Ride(SceneObject* newMount, std::string_view pointName, bool isForFight);
    const Transform* GetLeader() const override;
    void GoAlong() override;
    void StepOfJump();

    std::int32_t prof = 0;
    Ref<Animator> animator;

    bool isRiding = false;    // also while the mount is gone without a word
    bool isFightMount = false;
    Ref<SceneObject> mount;
    Ref<Animator> mountAnimator;
    Ref<Transform> mountAttach;    // the place of the rider that lies
    Ref<Transform> mountPoint;     // on this one of the mount

    int jumpState = 0;
    Vector3 lastPos, targetPos;
    Vector3 offSet{0, 2, 0};    // from his seat up to where he stands
};

}    // namespace client
