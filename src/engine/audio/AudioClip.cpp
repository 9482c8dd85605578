#include "engine/audio/AudioClip.h"

#include "engine/object/Describe.h"

namespace engine {

void AudioClip::Describe() {
    lua::DescribeCallback<SampleReader>("AudioClip.SampleReader");
    lua::DescribeCallback<PositionSetter>("AudioClip.PositionSetter");
    Description<AudioClip>("AudioClip")
        .Base<Object>()
        .Property("length", [](AudioClip& self) { return self.length; })
        .Property("channels", [](AudioClip& self) { return self.channels; });
}

void AudioMixer::Describe() { Description<AudioMixer>("AudioMixer").Base<Object>(); }

void DescribeAudio() {
    AudioClip::Describe();
    AudioMixer::Describe();
}

}    // namespace engine
