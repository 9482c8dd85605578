#pragma once

#include "engine/object/Object.h"

namespace engine {

/// Where sounds run together before the loudspeaker. It holds its name.
class AudioMixer final : public Object {
public:
    static void Describe();
};

/// One input of a mixer, for a family of sounds. It holds its name.
class AudioMixerGroup final : public Object {
public:
    static void Describe();
};

}    // namespace engine
