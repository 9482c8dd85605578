#pragma once

#include "core/Client.h"
#include "engine/object/Object.h"

namespace client {

/// One play of a sound, as the back ends hand it out. Once that has ended it does nothing.
class IAudioHandler : public Object {
public:
    static void Describe();

    /// Goes on from there, in seconds from the beginning of the clip.
    virtual void Seek(float time) = 0;
};

}    // namespace client
