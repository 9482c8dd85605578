/*
 * Describes the component types of the actors folder, such as animation, bones, cameras, effects,
 * movement and screen helpers, in a single call. Each type has its own static Describe, and this
 * function only runs them one after another. It takes no input, returns nothing and keeps no state
 * of its own. A new type here needs both its header above and its line in the list.
 */
#include "actors/DescribeActors.h"

#include "actors/animation/ActorAnimControllers.h"
#include "actors/animation/ActorTimelineEvent.h"
#include "actors/animation/AnimatorBehaviours.h"
#include "actors/animation/AnimatorEventDispatcher.h"
#include "actors/animation/AnimatorPresets.h"
#include "actors/animation/Constraints.h"
#include "actors/animation/FigureAids.h"
#include "actors/bones/BindBones.h"
#include "actors/bones/Bones.h"
#include "actors/camera/Billboard.h"
#include "actors/camera/CameraFollow.h"
#include "actors/camera/CameraForward.h"
#include "actors/camera/CameraShake.h"
#include "actors/camera/LookTarget.h"
#include "actors/cutscene/AttachTransform.h"
#include "actors/cutscene/CGAttachCamera.h"
#include "actors/cutscene/CGCameraFog.h"
#include "actors/cutscene/CGController.h"
#include "actors/cutscene/CGNext.h"
#include "actors/effects/EffectControl.h"
#include "actors/effects/ProjectileMulitiply.h"
#include "actors/effects/ProjectileSingle.h"
#include "actors/mounts/ActorAttachEffect.h"
#include "actors/mounts/ActorAttachment.h"
#include "actors/mounts/AttachObject.h"
#include "actors/mounts/RolePreview.h"
#include "actors/mounts/TrailRendererController.h"
#include "actors/movement/ClimbMove.h"
#include "actors/movement/FlyMove.h"
#include "actors/movement/LightningMove.h"
#include "actors/movement/LockRotation.h"
#include "actors/movement/MoveableObject.h"
#include "actors/render/ActorRender.h"
#include "actors/render/effects/ActorFadeout.h"
#include "actors/render/effects/ActorGhost.h"
#include "actors/screen/CameraSnapshot.h"
#include "actors/screen/ClickManager.h"
#include "actors/screen/Clickable.h"
#include "actors/screen/ScreenAdaptive.h"
#include "actors/screen/UICameraSnapshotV9.h"
#include "actors/screen/XuanJueBgAdaptive.h"
#include "actors/shadows/ShadowProjector.h"
#include "actors/swaychain/Swaychain.h"
#include "actors/world/CurveMove.h"
#include "actors/world/DelayAnimator.h"
#include "actors/world/Fazhen.h"
#include "actors/world/FollowTarget.h"
#include "actors/world/ListenTrigger.h"
#include "actors/world/RotateThis.h"

namespace client {

// The calls are sorted by name, with capitals before small letters, which makes a missing or
// doubled type easy to spot. Keep this order when you add one.
void DescribeActors() {
    // Shows what such a call does: it names the type and its base, two fields with their setters,
    // and the methods that can be called by name.
    ActorAnimController::Describe();
    ActorAnimStateReporter::Describe();
    ActorAttachEffect::Describe();
    ActorAttachment::Describe();
    ActorFadeout::Describe();
    ActorGhost::Describe();
    ActorRender::Describe();
    ActorTimelineEvent::Describe();
    ActorTriggers::Describe();
    // Stands before AnimatorAction because a capital E sorts before a small a.
    AnimEffectDebuger::Describe();
    AnimatorAction::Describe();
    AnimatorBoneOptimizer::Describe();
    AnimatorEventDispatcher::Describe();
    AnimatorExtensions::Describe();
    AnimatorParameterGroup::Describe();
    AnimatorResetBehaviour::Describe();
    AnimatorStateBehaviour::Describe();
    AnimatorTimelineBehaviour::Describe();
    AttachObject::Describe();
    AttachTransform::Describe();
    Billboard::Describe();
    BindBones::Describe();
    Bones::Describe();
    BonesIndex::Describe();
    // The CG types come before the Camera types for the same reason: G is a capital, the a in
    // Camera is not.
    CGAttachCamera::Describe();
    CGCameraFog::Describe();
    CGController::Describe();
    CGNext::Describe();
    CameraFollow::Describe();
    CameraForward::Describe();
    CameraShake::Describe();
    CameraSnapshot::Describe();
    ClickManager::Describe();
    Clickable::Describe();
    ClickableObject::Describe();
    ClimbMove::Describe();
    CurveMove::Describe();
    DelayAnimator::Describe();
    EffectControl::Describe();
    Fazhen::Describe();
    FlyMove::Describe();
    FollowConstraint::Describe();
    FollowTarget::Describe();
    LightningMove::Describe();
    ListenTrigger::Describe();
    LockRotation::Describe();
    LookAtConstraint::Describe();
    LookTarget::Describe();
    MoveableObject::Describe();
    // This type has no header of its own name above; it comes in through one of the others. Look
    // for the class name, not for a file, when you need its declaration.
    PreserveAnimatorOnDisable::Describe();
    Projectile::Describe();
    // The spelling has to match the class and its header, so a correction must change all of them
    // together.
    ProjectileMulitiply::Describe();
    ProjectileObject::Describe();
    ProjectileSingle::Describe();
    RolePreview::Describe();
    RotateThis::Describe();
    ScreenAdaptive::Describe();
    ShadowProjector::Describe();
    ShowBones::Describe();
    Swaychain::Describe();
    // A longer name follows the shorter one that it begins with, as with Bones and BonesIndex.
    SwaychainCollider::Describe();
    TrailRendererController::Describe();
    UICameraSnapshotV9::Describe();
    XuanJueBgAdaptive::Describe();
}

}    // namespace client
