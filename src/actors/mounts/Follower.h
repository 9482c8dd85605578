#pragma once

#include "core/Client.h"
#include "engine/object/Transform.h"

namespace client {

/// A component that puts its object beside another one in the late calls. That one may hang on something that does the same, and
/// that may have been made later: it goes first, so that nobody lags a frame behind.
class Follower {
public:
    /// Goes there, once a frame.
    void Follow();

protected:
    ~Follower() = default;

    /// Whom it follows now; null while it stays where it is.
    virtual const Transform* GetLeader() const = 0;
    virtual void GoAlong() = 0;

private:
    int followedFrame = -1;
};

}    // namespace client
