#pragma once

#include "core/Client.h"
#include "engine/object/Object.h"

namespace client {

/// One play of a sound, as returned by the back ends. After the sound has ended, its calls do nothing.
class IAudioHandler : public Object {
public:
    static void Describe();

    /// Continues at this time, in seconds from the beginning of the clip.
    virtual void Seek(float time) = 0;
};

}    // namespace client
