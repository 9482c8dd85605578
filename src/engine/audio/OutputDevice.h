#pragma once

#include <cstdint>
#include <functional>
#include <memory>

#include "engine/base/Files.h"

struct ALCcontext_struct;
struct ALCdevice_struct;
struct sf_private_tag;

namespace engine {

/// Where voices are mixed: the sound card, or a file that holds what would be heard. There is one at a time, and voices live
/// no longer than it.
class OutputDevice {
public:
    /// Null when there is no card that works.
    static std::unique_ptr<OutputDevice> OpenCard();
    /// A stereo WAV file; null when it can't be written.
    static std::unique_ptr<OutputDevice> OpenFile(const Path& path);
    ~OutputDevice();

    /// So much of a sound from ahead the library gives to each side, and all of one from the side to that side. The volume of the
    /// device makes up for it.
    static constexpr float partAhead = 0.595f;

    /// Lets so much time pass in a file; a card has its own. `feed` is called often enough for voices that decode ahead.
    void Advance(double seconds, const std::function<void()>& feed);
    /// The card has been pulled out.
    bool IsLost() const;

private:
    OutputDevice() = default;
    bool Start(const int* attributes);

    ALCdevice_struct* device = nullptr;
    ALCcontext_struct* context = nullptr;
    sf_private_tag* file = nullptr;
    double time = 0;    // in the file
    std::int64_t writtenFrames = 0;
    bool hasFailed = false;
};

}    // namespace engine
