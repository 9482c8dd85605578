/*
 * Finds the controller of an animator by the animator's id in one static map and hands it each
 * change of state. Changes of an animator without an entry are dropped.
 */
#include "actors/animation/ActorAnimControllers.h"

#include "engine/object/Describe.h"

namespace client {

ActorAnimControllers::Run ActorAnimControllers::run;

void ActorAnimStateReporter::Describe() { Description<ActorAnimStateReporter>("ActorAnimStateReporter").Base<StateBehaviour>(); }

void ActorAnimControllers::AddController(ActorAnimController& controller) {
    if (controller.animator) run.controllerDic.try_emplace(controller.animator.GetId(), &controller);
}

void ActorAnimControllers::RemoveController(ActorAnimController& controller) {
    const auto known = run.controllerDic.find(controller.animator.GetId());
    // An animator keeps its first controller, so a second one may come here without an entry of
    // its own; it must not erase the first one's.
    if (known != run.controllerDic.end() && known->second == &controller) run.controllerDic.erase(known);
}

void ActorAnimControllers::OnStateChange(const Animator& animator, int layer) {
    const auto known = run.controllerDic.find(animator.GetId());
    if (known != run.controllerDic.end() && known->second) known->second->OnStateChange(layer);
}

}    // namespace client
