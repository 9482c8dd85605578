/*
 * When enabled, replaces the times of timeline events in the animator's behaviours with the times
 * stored in this component, matched by event name.
 */
#include "actors/animation/ActorTimelineEvent.h"

#include "actors/animation/AnimatorBehaviours.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace client {

void ActorTimelineEvent::Describe() {
    Description<EventTime>("ActorTimelineEvent.EventTime")
        .Stored("EventName", &EventTime::EventName)
        .Stored("NormalizedTime", &EventTime::NormalizedTime);
    Description<ActorTimelineEvent>("ActorTimelineEvent").Base<Component>().Stored("eventTimes", &ActorTimelineEvent::eventTimes);
}

void ActorTimelineEvent::OnEnabled() {
    auto* animator = owner.GetComponent<Animator>();
    if (!animator || !animator->controller) return;
    // One entry reaches the events of that name in each timeline behaviour of the animator,
    // whatever state they sit in: "hit" at 0.4 moves them all to 0.4. Events without an entry keep
    // their time.
    for (AnimatorTimelineBehaviour* behaviour : animator->GetBehaviours<AnimatorTimelineBehaviour>())
        for (AnimatorTimelineBehaviour::TimelineEvent& event : behaviour->timelineEvents)
            for (const EventTime& time : eventTimes)
                if (time.EventName == event.action.eventName) event.normalizedTime = time.NormalizedTime;
}

}    // namespace client
