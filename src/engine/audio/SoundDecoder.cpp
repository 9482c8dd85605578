#include "engine/audio/SoundDecoder.h"

#include <sndfile.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <vector>

#include "engine/audio/QuietLibraries.h"

namespace engine {
namespace {

constexpr int lowestRate = 1000, highestRate = 192000;
// Silence compresses best, and no format fits more of it into a byte. A header that claims more is damaged.
constexpr std::int64_t mostFramesPerByte = 4096;
constexpr std::int64_t framesBeforeMp3 = 12 * 1152;

bool IsKnownFormat(int format) {
    const int kind = format & SF_FORMAT_TYPEMASK;
    return kind == SF_FORMAT_WAV || kind == SF_FORMAT_WAVEX || kind == SF_FORMAT_OGG || kind == SF_FORMAT_MPEG;
}

/// Files may have samples beyond 1, and damaged ones anything.
std::int16_t ToInteger(float sample) {
    return static_cast<std::int16_t>(std::lrint(std::isfinite(sample) ? std::clamp(sample, -1.0f, 1.0f) * 32767.0f : 0.0f));
}

}    // namespace

struct SoundDecoder::File {
    std::string_view bytes;
    std::int64_t position = 0;
    SF_INFO info{};

    static File& Of(void* user) { return *static_cast<File*>(user); }
    static sf_count_t GetSize(void* user) { return static_cast<sf_count_t>(Of(user).bytes.size()); }
    static sf_count_t GetPosition(void* user) { return Of(user).position; }
    static sf_count_t Seek(sf_count_t offset, int from, void* user) {
        const std::int64_t size = GetSize(user);
        const std::int64_t start = from == SEEK_SET ? 0 : from == SEEK_CUR ? Of(user).position : size;
        // Offsets come from the file itself, so they may be anything.
        std::int64_t target = 0;
        if (__builtin_add_overflow(start, offset, &target) || target < 0) return -1;
        return Of(user).position = std::min(target, size);
    }
    static sf_count_t Read(void* to, sf_count_t count, void* user) {
        const std::int64_t size = std::clamp<std::int64_t>(count, 0, GetSize(user) - Of(user).position);
        std::memcpy(to, Of(user).bytes.data() + Of(user).position, static_cast<std::size_t>(size));
        Of(user).position += size;
        return size;
    }
    static sf_count_t Write(const void*, sf_count_t, void*) { return 0; }
};

SoundDecoder::SoundDecoder(std::string_view bytes) : file(std::make_unique<File>()) {
    file->bytes = bytes;
    const QuietLibraries quiet;
    SF_VIRTUAL_IO calls{&File::GetSize, &File::Seek, &File::Read, &File::Write, &File::GetPosition};
    handle = sf_open_virtual(&calls, SFM_READ, &file->info, file.get());
}

SoundDecoder::~SoundDecoder() {
    const QuietLibraries quiet;
    if (handle) sf_close(handle);
}

std::shared_ptr<const EncodedSound> SoundDecoder::Examine(std::string bytes) {
    auto sound = std::make_shared<EncodedSound>();
    sound->bytes = std::move(bytes);
    SoundDecoder decoder{std::string_view(sound->bytes)};
    const SF_INFO& info = decoder.file->info;
    if (!decoder.handle || !IsKnownFormat(info.format)) return nullptr;
    if (info.channels < 1 || info.channels > 2 || info.samplerate < lowestRate || info.samplerate > highestRate) return nullptr;
    sound->channels = info.channels;
    sound->rate = info.samplerate;
    sound->frames = decoder.CountFrames(info.frames);
    return sound->frames > 0 ? sound : nullptr;
}

bool SoundDecoder::HasFrameAt(std::int64_t frame) {
    const QuietLibraries quiet;
    std::int16_t samples[2];
    return sf_seek(handle, frame, SEEK_SET) == frame && sf_readf_short(handle, samples, 1) == 1;
}

// The length that a file claims is often wrong: by a few frames for an MP3 without a proper header, by years for a damaged file.
// So a binary search looks for the real end, which takes only a few seeks.
std::int64_t SoundDecoder::CountFrames(std::int64_t claimed) {
    constexpr std::int64_t piece = 4096;
    std::int64_t known = 0;
    std::int64_t unknown =
        std::clamp<std::int64_t>(claimed, 0, static_cast<std::int64_t>(file->bytes.size()) * mostFramesPerByte);
    if (unknown > piece && HasFrameAt(unknown - piece)) known = unknown - piece;
    while (unknown - known > piece) {
        const std::int64_t middle = known + (unknown - known) / 2;
        (HasFrameAt(middle) ? known : unknown) = middle;
    }
    Seek(known);
    std::vector<std::int16_t> samples(static_cast<std::size_t>(piece * file->info.channels));
    return known + Read(samples);
}

void SoundDecoder::Seek(std::int64_t frame) {
    if (!handle) return;
    const QuietLibraries quiet;
    // A block of an MP3 may need data from many blocks before it, and sounds wrong when decoding begins with it.
    const bool isMp3 = (file->info.format & SF_FORMAT_TYPEMASK) == SF_FORMAT_MPEG;
    const std::int64_t from = isMp3 ? std::max<std::int64_t>(0, frame - framesBeforeMp3) : frame;
    sf_seek(handle, from, SEEK_SET);
    std::vector<std::int16_t> skipped(static_cast<std::size_t>((frame - from) * file->info.channels));
    if (frame > from) sf_readf_short(handle, skipped.data(), frame - from);
}

std::int64_t SoundDecoder::Read(std::span<std::int16_t> samples) {
    if (!handle) return 0;
    const QuietLibraries quiet;
    const sf_count_t wanted = static_cast<sf_count_t>(samples.size()) / file->info.channels;
    const int encoding = file->info.format & SF_FORMAT_SUBMASK;
    if (encoding != SF_FORMAT_FLOAT && encoding != SF_FORMAT_DOUBLE) return sf_readf_short(handle, samples.data(), wanted);
    // The library doesn't scale these to integers, so all between -1 and 1 would become 0.
    std::vector<float> exact(static_cast<std::size_t>(wanted * file->info.channels));
    const sf_count_t count = sf_readf_float(handle, exact.data(), wanted);
    std::transform(exact.begin(), exact.begin() + count * file->info.channels, samples.begin(), ToInteger);
    return count;
}

}    // namespace engine
