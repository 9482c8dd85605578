#pragma once

#include <string>
#include <vector>

#include "core/Client.h"
#include "engine/animation/Animator.h"

namespace client {

/// Changes the times of the events of an `AnimatorTimelineBehaviour` for one figure whose movements differ from the others'.
class ActorTimelineEvent final : public Component {
public:
    static void Describe();
    struct EventTime {
        std::string EventName;
        float NormalizedTime = 0;
    };
    std::vector<EventTime> eventTimes;    // if a name appears twice, the last entry counts
    void OnEnabled() override;
};

}    // namespace client
