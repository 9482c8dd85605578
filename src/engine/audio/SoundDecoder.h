#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>

struct sf_private_tag;    // of the decoding library

namespace engine {

/// The bytes of a sound file, and what they hold.
struct EncodedSound {
    std::string bytes;
    int channels = 0;    // 1 or 2
    int rate = 0;        // frames a second; a frame has a sample for each channel
    std::int64_t frames = 0;
};

/// Turns a sound file in memory into samples, piece by piece.
class SoundDecoder {
public:
    /// Nothing when the bytes are no WAV, MP3 or OGG file, or say what can't be.
    static std::shared_ptr<const EncodedSound> Examine(std::string bytes);

    /// The sound must outlive it.
    explicit SoundDecoder(const EncodedSound& sound) : SoundDecoder(std::string_view(sound.bytes)) {}
    SoundDecoder(const SoundDecoder&) = delete;
    ~SoundDecoder();

    void Seek(std::int64_t frame);
    /// Fills whole frames, channel beside channel, and answers how many. Fewer than there is room for means the end, or a fault.
    std::int64_t Read(std::span<std::int16_t> samples);

private:
    struct File;    // the sound as the library reads it
    explicit SoundDecoder(std::string_view bytes);
    bool HasFrameAt(std::int64_t frame);
    std::int64_t CountFrames(std::int64_t claimed);

    std::unique_ptr<File> file;
    sf_private_tag* handle = nullptr;
};

}    // namespace engine
