/*
 * Encodes generated sine tones into the bytes of a sound file, without touching the disk.
 * MakeSound computes the samples and hands them to libsndfile, whose callbacks read, write and
 * seek in the string of a Target. The Target has to outlive the open file, and its bytes are
 * complete after sf_close.
 */
#include "support/Tones.h"

#include <sndfile.h>

#include <cmath>
#include <cstring>
#include <numbers>
#include <stdexcept>

namespace {

struct Target {
    std::string bytes;
    std::size_t position = 0;

    static Target& Of(void* user) { return *static_cast<Target*>(user); }
    static sf_count_t GetSize(void* user) { return static_cast<sf_count_t>(Of(user).bytes.size()); }
    static sf_count_t GetPosition(void* user) { return static_cast<sf_count_t>(Of(user).position); }
    static sf_count_t Seek(sf_count_t offset, int from, void* user) {
        const sf_count_t start = from == SEEK_SET ? 0 : from == SEEK_CUR ? GetPosition(user) : GetSize(user);
        return static_cast<sf_count_t>(Of(user).position = static_cast<std::size_t>(start + offset));
    }
    static sf_count_t Read(void* to, sf_count_t count, void* user) {
        const std::size_t size = Of(user).bytes.copy(static_cast<char*>(to), static_cast<std::size_t>(count), Of(user).position);
        Of(user).position += size;
        return static_cast<sf_count_t>(size);
    }
    static sf_count_t Write(const void* from, sf_count_t count, void* user) {
        Target& target = Of(user);
        const auto size = static_cast<std::size_t>(count);
        // Grows the string only if the piece ends beyond it, because the library also goes back to
        // rewrite a header: 4 bytes at position 4 of 100 leave the size at 100.
        if (target.bytes.size() < target.position + size) target.bytes.resize(target.position + size);
        std::memcpy(target.bytes.data() + target.position, from, size);
        target.position += size;
        return count;
    }
};

int FormatOf(SoundFormat format) {
    switch (format) {
        case SoundFormat::FloatWav:
            return SF_FORMAT_WAV | SF_FORMAT_FLOAT;
        case SoundFormat::Ogg:
            return SF_FORMAT_OGG | SF_FORMAT_VORBIS;
        case SoundFormat::Mp3:
            return SF_FORMAT_MPEG | SF_FORMAT_MPEG_LAYER_III;
        default:
            return SF_FORMAT_WAV | SF_FORMAT_PCM_16;
    }
}

}    // namespace

std::string MakeSound(const std::vector<Tone>& tones, SoundFormat format, int channels, int rate) {
    Target target;
    SF_INFO info{};
    info.samplerate = rate;
    info.channels = channels;
    info.format = FormatOf(format);
    SF_VIRTUAL_IO calls{&Target::GetSize, &Target::Seek, &Target::Read, &Target::Write, &Target::GetPosition};
    SNDFILE* file = sf_open_virtual(&calls, SFM_WRITE, &info, &target);
    if (!file) throw std::runtime_error(sf_strerror(nullptr));
    // Write in small pieces, because the OGG encoder copies each piece onto the stack.
    std::vector<float> piece;
    // A frame is one sample per channel, and the loop below adds whole frames, so the division
    // leaves no remainder. With 6 channels a piece is written at 4098 samples, which are 683
    // frames.
    const auto write = [&] {
        sf_writef_float(file, piece.data(), static_cast<sf_count_t>(piece.size()) / channels), piece.clear();
    };
    for (const Tone& tone : tones) {
        const long frames = std::lround(tone.seconds * rate);
        for (long i = 0; i < frames; ++i) {
            // The angle starts at 0 for each tone, and a frequency of 0 keeps it there, which
            // gives silence.
            const double angle = 2 * std::numbers::pi * tone.frequency * static_cast<double>(i) / rate;
            piece.insert(piece.end(), static_cast<std::size_t>(channels), tone.loudness * static_cast<float>(std::sin(angle)));
            if (piece.size() >= 4096) write();
        }
    }
    write();
    // Closing writes what the encoder still holds, so it must come before the string is returned.
    sf_close(file);
    return target.bytes;
}
