#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>

struct sf_private_tag;    // the decoding library's handle

namespace engine {

/// The bytes of a sound file, and its format.
struct EncodedSound {
    std::string bytes;
    int channels = 0;    // 1 or 2
    int rate = 0;        // frames a second; a frame has a sample for each channel
    std::int64_t frames = 0;
};

/// Turns a sound file in memory into samples, piece by piece.
class SoundDecoder {
public:
    /// Null when the bytes are not a valid WAV, MP3 or OGG file with one or two channels.
    static std::shared_ptr<const EncodedSound> Examine(std::string bytes);

    /// The sound must outlive the decoder.
    explicit SoundDecoder(const EncodedSound& sound) : SoundDecoder(std::string_view(sound.bytes)) {}
    SoundDecoder(const SoundDecoder&) = delete;
    ~SoundDecoder();

    void Seek(std::int64_t frame);
    /// Fills in whole frames, with the channels interleaved, and returns their number. Fewer than fit mean the end or an error.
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
