#include "engine/audio/AudioMixer.h"

#include "engine/object/Describe.h"

namespace engine {

void AudioMixer::Describe() { Description<AudioMixer>("AudioMixer").Base<Object>(); }
void AudioMixerGroup::Describe() { Description<AudioMixerGroup>("AudioMixerGroup").Base<Object>(); }

}    // namespace engine
