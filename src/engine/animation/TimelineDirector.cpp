#include "engine/animation/TimelineDirector.h"

#include "engine/object/Describe.h"

namespace engine {

void TimelineDirector::Describe() {
    DescribeEnum<PlayState>("Timelines.PlayState",
                            {{"Paused", PlayState::Paused}, {"Playing", PlayState::Playing}, {"Delayed", PlayState::Delayed}});
    Description<TimelineDirector>("Timelines.TimelineDirector")
        .Base<Component>()
        .Variable("time", &TimelineDirector::time)
        .Variable("duration", &TimelineDirector::duration)
        .Property("state", [](TimelineDirector& self) { return self.state; });
}

}    // namespace engine
