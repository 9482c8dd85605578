#include "engine/audio/SoundBuffer.h"

#include <AL/al.h>

#include <algorithm>
#include <vector>

#include "engine/audio/SoundDecoder.h"

namespace engine {
namespace {

// Clips up to this length are decoded at once. For an MP3 that takes about 5 ms.
constexpr int longestSeconds = 3;
constexpr std::size_t maxBytes = 16 << 20;

struct Known {
    std::int32_t clip;
    std::size_t bytes;
    std::shared_ptr<const SoundBuffer> buffer;
};
std::vector<Known> knownBuffers;    // the most recently used one at the end

}    // namespace

std::shared_ptr<const SoundBuffer> SoundBuffer::Get(std::int32_t clip, const EncodedSound& sound) {
    if (sound.frames > std::int64_t{longestSeconds} * sound.rate) return nullptr;
    const auto known = std::ranges::find(knownBuffers, clip, &Known::clip);
    if (known != knownBuffers.end()) {
        std::rotate(known, known + 1, knownBuffers.end());
        return knownBuffers.back().buffer;
    }
    const std::size_t bytes = static_cast<std::size_t>(sound.frames * sound.channels) * sizeof(std::int16_t);
    std::size_t sum = bytes;
    for (const Known& each : knownBuffers) sum += each.bytes;
    std::erase_if(knownBuffers, [&](const Known& each) {
        const bool goes = sum > maxBytes && each.buffer.use_count() == 1;
        if (goes) sum -= each.bytes;
        return goes;
    });
    knownBuffers.push_back({clip, bytes, std::make_shared<const SoundBuffer>(sound)});
    return knownBuffers.back().buffer;
}

void SoundBuffer::Drop(std::int32_t clip) {
    std::erase_if(knownBuffers, [&](const Known& each) { return each.clip == clip; });
}

void SoundBuffer::DropAll() { knownBuffers.clear(); }

SoundBuffer::SoundBuffer(const EncodedSound& sound) {
    std::vector<std::int16_t> samples(static_cast<std::size_t>(sound.frames * sound.channels));
    SoundDecoder(sound).Read(samples);
    alGenBuffers(1, &name);
    alBufferData(name, sound.channels == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16, samples.data(),
                 static_cast<int>(samples.size() * sizeof(std::int16_t)), sound.rate);
}

SoundBuffer::~SoundBuffer() { alDeleteBuffers(1, &name); }

}    // namespace engine
