#pragma once

#include "core/Client.h"
#include "engine/object/Transform.h"

namespace client {

/// A component that places its object beside another one, its leader, in the late update. The leader or one of its ancestors may
/// be a follower too, maybe one created later. Such followers are updated first, so that no object lags a frame behind.
class Follower {
public:
    /// Updates the position. Further calls in the same frame do nothing.
    void Follow();

protected:
    ~Follower() = default;

    /// The object to follow; null to stay in place.
    virtual const Transform* GetLeader() const = 0;
    virtual void MoveToLeader() = 0;

private:
    int followedFrame = -1;
};

}    // namespace client
