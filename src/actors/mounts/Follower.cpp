#include "actors/mounts/Follower.h"

#include "engine/base/Clock.h"
#include "engine/object/SceneObject.h"

namespace client {

void Follower::Follow() {
    const Transform* const leader = GetLeader();
    if (!leader || std::exchange(followedFrame, Clock::FrameCount()) == Clock::FrameCount()) return;
    if (Follower* holder = leader->owner.GetComponentInParents<Follower>()) holder->Follow();
    GoAlong();
}

}    // namespace client
