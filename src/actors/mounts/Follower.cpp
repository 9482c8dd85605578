#include "actors/mounts/Follower.h"

#include "engine/base/Clock.h"
#include "engine/object/SceneObject.h"

namespace client {
namespace {

/// Updates all followers on the object's ancestors and on itself, starting at the root.
void FollowAncestors(const SceneObject& object) {
    if (const SceneObject* parent = object.GetParent()) FollowAncestors(*parent);
    for (Component* component : object.GetComponents())
        if (auto* follower = As<Follower>(component)) follower->Follow();
}

}    // namespace

void Follower::Follow() {
    const Transform* const leader = GetLeader();
    if (!leader || std::exchange(followedFrame, Clock::FrameCount()) == Clock::FrameCount()) return;
    FollowAncestors(leader->owner);
    MoveToLeader();
}

}    // namespace client
