#include "actors/DescribeActors.h"

#include "actors/animation/ActorAnimControllers.h"
#include "actors/animation/ActorTimelineEvent.h"
#include "actors/animation/AnimatorBehaviours.h"
#include "actors/animation/AnimatorEventDispatcher.h"
#include "actors/animation/AnimatorPresets.h"
#include "actors/animation/Constraints.h"
#include "actors/bones/BindBones.h"
#include "actors/bones/Bones.h"
#include "actors/cutscene/AttachTransform.h"
#include "actors/movement/ClimbMove.h"
#include "actors/movement/FlyMove.h"
#include "actors/movement/LightningMove.h"
#include "actors/movement/LockRotation.h"
#include "actors/movement/MoveableObject.h"
#include "actors/render/ActorRender.h"
#include "actors/render/effects/ActorFadeout.h"
#include "actors/render/effects/ActorGhost.h"
#include "actors/swaychain/Swaychain.h"
#include "actors/world/TrailRendererController.h"

namespace client {

void DescribeActors() {
    ActorAnimController::Describe();
    ActorAnimStateReporter::Describe();
    ActorFadeout::Describe();
    ActorGhost::Describe();
    ActorRender::Describe();
    ActorTimelineEvent::Describe();
    AnimatorAction::Describe();
    AnimatorEventDispatcher::Describe();
    AnimatorExtensions::Describe();
    AnimatorParameterGroup::Describe();
    AnimatorResetBehaviour::Describe();
    AnimatorStateBehaviour::Describe();
    AnimatorTimelineBehaviour::Describe();
    AttachTransform::Describe();
    BindBones::Describe();
    Bones::Describe();
    BonesIndex::Describe();
    ClimbMove::Describe();
    FlyMove::Describe();
    FollowConstraint::Describe();
    LightningMove::Describe();
    LockRotation::Describe();
    LookAtConstraint::Describe();
    MoveableObject::Describe();
    PreserveAnimatorOnDisable::Describe();
    Swaychain::Describe();
    SwaychainCollider::Describe();
    TrailRendererController::Describe();
}

}    // namespace client
