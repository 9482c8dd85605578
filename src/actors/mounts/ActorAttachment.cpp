/*
 * Seats a figure on a mount and keeps it there without making it the mount's child. `Ride` notes
 * the mount, a point on it and the rider's own point. Each late frame `Follow` then asks
 * `GetLeader` whether there is something to follow, and `MoveToLeader` places the rider or, after
 * `JumpUp`, takes one step of a jump. Jumps use `targetPos` and `lastPos`, which are set at
 * mounting and dismounting, so they also work once the mount is gone.
 */
#include "actors/mounts/ActorAttachment.h"

#include "core/FrameOrder.h"
#include "core/util/TransformExtensions.h"
#include "engine/base/Clock.h"
#include "engine/object/Describe.h"

namespace client {
namespace {

constexpr std::size_t fightPoint = 5, ridingPoint = 8;

}    // namespace

const NameHash ActorAttachment::AnimationIDStatus = "status";
const NameHash ActorAttachment::AnimationIDSpeed = "speed";
const NameHash ActorAttachment::AnimationIDMount = "mount";

void ActorAttachment::Describe() {
    Description<ActorAttachment>("ActorAttachment")
        .Base<Component>()
        .FrameOrder(frameOrder::rider)
        .Stored("prof", &ActorAttachment::prof)
        .Stored("attachPoints", &ActorAttachment::attachPoints)
        .Property("Prof", &ActorAttachment::Prof)
        .Method("GetAttachPoint", &ActorAttachment::GetAttachPoint)
        .Method("AddMount", &ActorAttachment::AddMount)
        .Method("AddMountByName", &ActorAttachment::AddMountByName)
        .Method("AddFightMount", &ActorAttachment::AddFightMount)
        .Method("AddFightMountByName", &ActorAttachment::AddFightMountByName)
        .Method("RemoveMount", &ActorAttachment::RemoveMount)
        .Method("GetMount", &ActorAttachment::GetMount)
        .Method("SetMountUpTriggerEnable", [](ActorAttachment& self, bool isEnabled) { self.enable = isEnabled; })
        .Method("JumpUp", &ActorAttachment::JumpUp);
}

void ActorAttachment::OnCreated() { animator = owner.GetComponent<Animator>(); }

void ActorAttachment::OnStart() {
    if (attachPoints.size() > ridingPoint && attachPoints[ridingPoint])
        offSet = GetTransform().GetPosition() - attachPoints[ridingPoint]->GetPosition();
}

Transform* ActorAttachment::GetAttachPoint(int index) const {
    const bool isThere = index >= 0 && index < static_cast<int>(attachPoints.size());
    return isThere ? attachPoints[index].Get() : &GetTransform();
}

// ---- Mounting and dismounting

void ActorAttachment::Ride(SceneObject* newMount, std::string_view pointName, bool isForFight) {
    // The old mount goes first, even if the new one is then refused, so passing null simply
    // dismounts.
    RemoveMount();
    if (!newMount || newMount->IsChildOf(owner)) return;    // a figure can't ride itself or one of its own children
    isRiding = true;
    isFightMount = isForFight;
    mount = newMount;
    mountAnimator = newMount->GetComponent<Animator>();
    Transform& saddle = newMount->GetTransform();
    Transform* const named = TransformExtensions::FindByName(saddle, pointName);
    mountPoint = named ? named : &saddle;

    const std::size_t index = isForFight ? fightPoint : ridingPoint;
    mountAttach = index < attachPoints.size() ? attachPoints[index] : nullptr;
    if (!mountAttach) mountAttach = &GetTransform();

    lastPos = GetTransform().GetLocalPosition();
    // Only jumps use this target. With the mount point at a local height of 1.5 and the default
    // `offSet` of 2, the rider jumps to 3.5.
    targetPos = mountPoint->GetLocalPosition() + (isForFight ? lastPos - mountAttach->GetLocalPosition() : offSet);
    if (!animator) return;
    animator->SetBool(AnimationIDMount, isSitting = true);
    animatorEdition = animator->GetEdition();
}

void ActorAttachment::AddMountByName(SceneObject* newMount, std::string_view pointName) { Ride(newMount, pointName, false); }
void ActorAttachment::AddFightMountByName(SceneObject* newMount, std::string_view pointName) { Ride(newMount, pointName, true); }

void ActorAttachment::RemoveMount() {
    // `isRiding` is tested rather than `mount`, so a rider whose mount was destroyed is still put
    // back, and a second call does nothing.
    if (!std::exchange(isRiding, false)) return;
    mount = nullptr;
    // Noted before the position is cleared, because state 1 of a jump keeps this height.
    lastPos = GetTransform().GetLocalPosition();
    targetPos = {};
    GetTransform().SetLocalPosition({});
    GetTransform().SetLocalRotation(noRotation);
    if (!animator || !animator->IsActiveAndEnabled()) return;
    animator->SetBool(AnimationIDMount, false);
    if (animator->GetLayerCount() < 2) return;
    if (enable) animator->SetTrigger("MountDown");
    for (const int layer : {2, 3}) animator->SetLayerWeight(layer, 0);    // arm movements of a rider
}

// ---- Every frame

void ActorAttachment::JumpUp(int state) {
    jumpState = state;
    if (state != 0 || (mountPoint && mountAttach && mount)) return;
    GetTransform().SetLocalPosition({});
    GetTransform().SetLocalRotation(noRotation);
}

const Transform* ActorAttachment::GetLeader() const {
    if (!IsActiveAndEnabled()) return nullptr;
    // With the figure as its own leader, `Follow` reaches this component a second time; the frame
    // number noted before ends that recursion.
    if (jumpState > 0) return &GetTransform();    // a jump depends on no other object
    return mount && mountAttach ? mountPoint.Get() : nullptr;
}

void ActorAttachment::MoveToLeader() {
    if (jumpState > 0) return StepOfJump();
    const Vector3 seat = mountPoint->GetPosition();
    // Shifts the figure by the gap between its attachment point and the seat: a figure at height
    // 1, its point at 1.8 and the seat at 2.5 give 1 - 1.8 + 2.5 = 1.7. On a fight mount the
    // figure's origin itself goes to the seat.
    GetTransform().SetPosition(isFightMount ? seat : GetTransform().GetPosition() - mountAttach->GetPosition() + seat);
    if (!animator) return;
    KeepPosture();
    if (!mountAnimator || isFightMount) return;
    mountAnimator->SetInteger(AnimationIDStatus, animator->GetInteger(AnimationIDStatus));
    mountAnimator->SetFloat(AnimationIDSpeed, animator->GetFloat(AnimationIDSpeed));
}

/// Sets the parameter again after the animator has restarted or got another controller.
void ActorAttachment::KeepPosture() {
    // The parameter is missing before a controller comes, and while one without it plays, such as for a dance.
    if (!animator->IsInitialized() || animator->controller->FindParameter(AnimationIDMount) < 0) return;
    const unsigned edition = animator->GetEdition();
    // An unchanged edition means that the animator still holds the parameter, so a script's change
    // is taken over; otherwise the kept value is written back.
    if (std::exchange(animatorEdition, edition) == edition)
        isSitting = animator->GetBool(AnimationIDMount);
    else
        animator->SetBool(AnimationIDMount, isSitting);
}

void ActorAttachment::StepOfJump() {
    // Each request is used up by one step, so a jump goes on only while new requests come in.
    const int state = std::exchange(jumpState, 0);
    const Vector3 position = GetTransform().GetLocalPosition();
    if (state == 3) GetTransform().SetLocalPosition(targetPos);
    // At 0.02 seconds a frame this covers a tenth of the remaining way, so the rider slows down
    // towards the target.
    if (state == 2) GetTransform().SetLocalPosition(Lerp(position, targetPos, Clock::FrameTime() * 5));
    if (state == 1) {
        const Vector3 next = Lerp(position, targetPos, Clock::FrameTime());
        GetTransform().SetLocalPosition({next.x, lastPos.y, next.z});
    }
}

}    // namespace client
