/*
 * Behaviours that animator states run when they begin, advance or end. Two of them send events:
 * their actions look up the dispatcher beside the animator, which passes name, parameter and state
 * on to the listeners. The timeline behaviour also keeps progress in each event, which its enter
 * callback must clear before updates count on it. The third behaviour sends nothing and only
 * resets triggers.
 */
#include "actors/animation/AnimatorBehaviours.h"

#include <cmath>

#include "actors/animation/AnimatorEventDispatcher.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace client {

void AnimatorAction::Describe() {
    Description<AnimatorAction>("Zolten.AnimatorAction")
        .Stored("eventName", &AnimatorAction::eventName)
        .Stored("eventParam", &AnimatorAction::eventParam);
}

void AnimatorAction::TriggerAction(Animator& animator, const AnimatorStateInfo& stateInfo) const {
    // Without a dispatcher on the object the event is dropped.
    if (const auto* dispatcher = animator.owner.GetComponent<AnimatorEventDispatcher>())
        dispatcher->DispatchEvent(eventName, eventParam, stateInfo);
}

void AnimatorStateBehaviour::Describe() {
    Description<AnimatorStateBehaviour>("Zolten.AnimatorStateBehaviour")
        .Base<StateBehaviour>()
        .Stored("enterActions", &AnimatorStateBehaviour::enterActions)
        .Stored("exitActions", &AnimatorStateBehaviour::exitActions);
}

void AnimatorStateBehaviour::OnEnter(Animator& animator, const AnimatorStateInfo& stateInfo, int) {
    for (const AnimatorAction& action : enterActions) action.TriggerAction(animator, stateInfo);
}
void AnimatorStateBehaviour::OnExit(Animator& animator, const AnimatorStateInfo& stateInfo, int) {
    for (const AnimatorAction& action : exitActions) action.TriggerAction(animator, stateInfo);
}

void AnimatorTimelineBehaviour::Describe() {
    Description<TimelineEvent>("Zolten.AnimatorTimelineBehaviour.TimelineEvent")
        .Stored("normalizedTime", &TimelineEvent::normalizedTime)
        .Stored("action", &TimelineEvent::action);
    Description<AnimatorTimelineBehaviour>("Zolten.AnimatorTimelineBehaviour")
        .Base<StateBehaviour>()
        .Stored("timelineEvents", &AnimatorTimelineBehaviour::timelineEvents);
}

void AnimatorTimelineBehaviour::OnEnter(Animator&, const AnimatorStateInfo&, int) {
    // Clears what the last visit to the state left behind; otherwise an event already sent would
    // stay silent when the state is entered again.
    for (TimelineEvent& event : timelineEvents) {
        event.loopCount = 0;
        event.hasTriggered = false;
    }
}

void AnimatorTimelineBehaviour::OnUpdate(Animator& animator, const AnimatorStateInfo& stateInfo, int) {
    // The whole part of the time counts finished loops and the rest is the place in the current
    // one: 2.25 gives loop 2 and part 0.25.
    const float loops = std::floor(stateInfo.normalizedTime), part = stateInfo.normalizedTime - loops;
    const int loop = TruncateToInt(loops);
    for (TimelineEvent& event : timelineEvents) {
        if (event.loopCount < loop) {
            event.loopCount = loop;
            // The loop ended before a frame reached this event, so it is sent now. With an event
            // at 0.9 and frames at 0.8 and 1.1, the second frame sends it. An event at exactly 1
            // is sent only this way, as the part stays below 1. However many loops a frame skips,
            // one event is made up for.
            const bool isMissed = !event.hasTriggered && event.normalizedTime >= 0 && event.normalizedTime <= 1;
            // A looping state arms the event again for the new loop; in any other state, an event
            // once sent stays sent.
            event.hasTriggered = !stateInfo.isLooping && (event.hasTriggered || isMissed);
            if (isMissed) event.action.TriggerAction(animator, stateInfo);
        }
        if (event.hasTriggered || !(event.normalizedTime <= part)) continue;
        event.hasTriggered = true;
        event.action.TriggerAction(animator, stateInfo);
    }
}

void AnimatorResetBehaviour::Describe() {
    Description<AnimatorResetBehaviour>("Zolten.AnimatorResetBehaviour")
        .Base<StateBehaviour>()
        .Stored("enterResets", &AnimatorResetBehaviour::enterResets)
        .Stored("exitResets", &AnimatorResetBehaviour::exitResets);
}

void AnimatorResetBehaviour::OnEnter(Animator& animator, const AnimatorStateInfo&, int) {
    Reset(animator, enterResets, enterResetKeys);
}
void AnimatorResetBehaviour::OnExit(Animator& animator, const AnimatorStateInfo&, int) {
    Reset(animator, exitResets, exitResetKeys);
}

void AnimatorResetBehaviour::Reset(Animator& animator, std::vector<std::string>& names, std::vector<int>& keys) {
    // Names added later are hashed at the next reset and join the keys already there.
    for (const std::string& name : names) keys.push_back(HashOf(name));
    names.clear();
    for (const int key : keys) animator.ResetTrigger(key);
}

}    // namespace client
