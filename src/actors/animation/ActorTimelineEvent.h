#pragma once

#include <string>
#include <vector>

#include "core/Client.h"
#include "engine/animation/Animator.h"

namespace client {

/// Gives the events of an `AnimatorTimelineBehaviour` other times, as this figure moves at another pace than its like.
class ActorTimelineEvent final : public Component {
public:
    static void Describe();
    struct EventTime {
        std::string EventName;
        float NormalizedTime = 0;
    };
    std::vector<EventTime> eventTimes;    // of two with one name the last counts
    void OnEnabled() override;
};

}    // namespace client
