#include "engine/audio/AudioClip.h"

#include "engine/audio/Sound.h"
#include "engine/audio/SoundDecoder.h"
#include "engine/object/Describe.h"

namespace engine {

void AudioClip::Describe() {
    lua::DescribeCallback<SampleReader>("AudioClip.SampleReader");
    lua::DescribeCallback<PositionSetter>("AudioClip.PositionSetter");
    Description<AudioClip>("AudioClip")
        .Base<Object>()
        .Stored("file", &AudioClip::file)
        .Property("length", [](AudioClip& self) { return self.length; })
        .Property("channels", [](AudioClip& self) { return self.channels; })
        .Method("UnloadAudioData", &AudioClip::UnloadAudioData);
}

Ref<AudioClip> AudioClip::Decode(std::string bytes) {
    const Ref<AudioClip> clip = MakeAsset<AudioClip>();
    return clip->Take(std::move(bytes)) ? clip : nullptr;
}

bool AudioClip::Take(std::string bytes) {
    sound = SoundDecoder::Examine(std::move(bytes));
    if (!sound) return false;
    length = static_cast<float>(static_cast<double>(sound->frames) / sound->rate);
    channels = sound->channels;
    return true;
}

void AudioClip::OnLoaded() {
    if (!file.content.empty() && !Take(std::exchange(file.content, {})))
        throw ContentError(": WAV, MP3 or OGG with one or two channels expected, and not an empty one");
}

void AudioClip::UnloadAudioData() {
    if (std::exchange(sound, nullptr)) Sound::Drop(*this);
}

}    // namespace engine
