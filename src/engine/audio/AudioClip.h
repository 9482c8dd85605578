#pragma once

#include "engine/base/Callback.h"
#include "engine/object/ValueType.h"

namespace engine {

struct EncodedSound;

/// A sound or a piece of music from a WAV, MP3 or OGG file. It stays encoded in memory; long clips are decoded while they play.
///     Ref<AudioClip> rain = AudioClip::Decode(bytes);
class AudioClip final : public Object {
public:
    /// Callbacks for clips that are generated while they play. Scripts know these names, but nothing calls such callbacks.
    using SampleReader = Callback<void(const std::vector<float>&), struct SampleReaderTag>;
    using PositionSetter = Callback<void(int), struct PositionSetterTag>;

    static void Describe();

    /// Null when the bytes are not a valid sound file.
    static Ref<AudioClip> Decode(std::string bytes);

    float length = 0;    // in seconds
    int channels = 0;

    /// Frees the sound data. Sources that play the clip continue silently and end at the same time as before.
    void UnloadAudioData();

    const std::shared_ptr<const EncodedSound>& GetSound() const { return sound; }

    void OnLoaded() override;
    void OnDestroyed() override { UnloadAudioData(); }

private:
    bool Take(std::string bytes);

    Bytes file;    // the sound file's content, only until `OnLoaded`
    std::shared_ptr<const EncodedSound> sound;
};

}    // namespace engine
