/*
 * Registers a component with a single time value, so that it can be stored in content.
 */
#include "render/optimize/particles/TimelineEffectPlayer.h"

#include "engine/object/Describe.h"

namespace client {

void TimelineEffectPlayer::Describe() {
    Description<TimelineEffectPlayer>("TimelineEffectPlayer").Base<Component>().Stored("time", &TimelineEffectPlayer::time);
}

}    // namespace client
