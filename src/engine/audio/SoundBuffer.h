#pragma once

#include <cstdint>
#include <memory>

namespace engine {

struct EncodedSound;

/// A short clip, decoded and stored in the open `OutputDevice`. Recently used clips stay cached there, up to some megabytes.
class SoundBuffer {
public:
    /// Null when the sound is too long to be decoded at once.
    static std::shared_ptr<const SoundBuffer> Get(std::int32_t clip, const EncodedSound& sound);
    static void Drop(std::int32_t clip);
    static void DropAll();    // before the device closes

    explicit SoundBuffer(const EncodedSound& sound);
    SoundBuffer(const SoundBuffer&) = delete;
    ~SoundBuffer();

    unsigned GetName() const { return name; }

private:
    unsigned name = 0;
};

}    // namespace engine
