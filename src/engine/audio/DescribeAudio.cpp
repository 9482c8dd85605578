#include "engine/audio/DescribeAudio.h"

#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioListener.h"
#include "engine/audio/AudioMixer.h"
#include "engine/audio/AudioSource.h"

namespace engine {

void DescribeAudio() {
    AudioClip::Describe();
    AudioListener::Describe();
    AudioMixer::Describe();
    AudioMixerGroup::Describe();
    AudioSource::Describe();
}

}    // namespace engine
