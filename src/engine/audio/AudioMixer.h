#pragma once

#include "engine/object/Object.h"

namespace engine {

/// A mixer that content refers to. It only has a name, and does not affect the sound.
class AudioMixer final : public Object {
public:
    static void Describe();
};

/// An input of a mixer, for one category of sounds. It only has a name, and does not affect the sound.
class AudioMixerGroup final : public Object {
public:
    static void Describe();
};

}    // namespace engine
