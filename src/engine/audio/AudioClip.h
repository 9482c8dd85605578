#pragma once

#include "engine/base/Callback.h"
#include "engine/object/Object.h"

namespace engine {

/// Holds what is known of a piece of sound or music.
class AudioClip final : public Object {
public:
    /// Fills a piece of a sound that is made while it plays, and moves its place.
    using SampleReader = Callback<void(const std::vector<float>&), struct SampleReaderTag>;
    using PositionSetter = Callback<void(int), struct PositionSetterTag>;

    static void Describe();

    float length = 0;    // in seconds
    int channels = 2;
};

/// Where sounds run together before the loudspeaker.
class AudioMixer final : public Object {
public:
    static void Describe();
};

/// Describes the classes of this folder.
void DescribeAudio();

}    // namespace engine
