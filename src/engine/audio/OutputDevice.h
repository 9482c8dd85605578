#pragma once

#include <AL/alc.h>

#include <cstdint>
#include <functional>
#include <memory>

#include "engine/base/Files.h"

struct sf_private_tag;

namespace engine {

/// Mixes the voices, for the sound card or into a file. Only one device is open at a time, and it must outlive its voices.
class OutputDevice {
public:
    /// Null when there is no working sound card.
    static std::unique_ptr<OutputDevice> OpenCard();
    /// A stereo WAV file; null when it can't be written.
    static std::unique_ptr<OutputDevice> OpenFile(const Path& path);
    ~OutputDevice();

    /// The share of a sound straight ahead that OpenAL gives to each side; a sound from the side goes to that side in full. The
    /// listener's gain makes up for the difference.
    static constexpr float frontShare = 0.595f;

    /// Writes the next seconds of sound to a file; a sound card plays by itself. Calls `feed` often enough that no voice runs out
    /// of decoded sound.
    void Advance(double seconds, const std::function<void()>& feed);
    /// Whether the sound card has been unplugged.
    bool IsLost() const;

private:
    OutputDevice() = default;
    bool Start(const int* attributes);

    ALCdevice* device = nullptr;
    ALCcontext* context = nullptr;
    sf_private_tag* file = nullptr;
    double time = 0;    // seconds of sound that the file should have
    std::int64_t writtenFrames = 0;
    bool hasFailed = false;
};

}    // namespace engine
