#pragma once

#include "engine/base/Callback.h"
#include "engine/object/ValueType.h"

namespace engine {

struct EncodedSound;

/// A piece of sound or music: a WAV, MP3 or OGG file. It stays encoded, and long ones are decoded while they play.
///     Ref<AudioClip> rain = AudioClip::Decode(bytes);
class AudioClip final : public Object {
public:
    /// Fills a piece of a sound that is made while it plays, and moves its place.
    using SampleReader = Callback<void(const std::vector<float>&), struct SampleReaderTag>;
    using PositionSetter = Callback<void(int), struct PositionSetterTag>;

    static void Describe();

    /// Nothing when the bytes are no sound.
    static Ref<AudioClip> Decode(std::string bytes);

    float length = 0;    // in seconds
    int channels = 0;

    /// The memory goes. Who plays the clip goes on in silence, to the same end.
    void UnloadAudioData();

    const std::shared_ptr<const EncodedSound>& GetSound() const { return sound; }

    void OnLoaded() override;
    void OnDestroyed() override { UnloadAudioData(); }

private:
    bool Take(std::string bytes);

    Bytes file;    // between reading and OnLoaded
    std::shared_ptr<const EncodedSound> sound;
};

}    // namespace engine
