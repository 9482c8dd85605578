#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>

#include "engine/base/Maths.h"

namespace engine {

struct EncodedSound;
class SoundBuffer;
class SoundDecoder;

/// One sound that the open `OutputDevice` plays. Short clips are stored in the device as a whole; long ones are decoded a second
/// ahead while they play.
class Voice {
public:
    /// `clip` is the clip's id, by which the device caches short clips.
    Voice(std::int32_t clip, const std::shared_ptr<const EncodedSound>& sound, bool isLooping, double fromSecond);
    Voice(const Voice&) = delete;
    ~Voice();

    struct Setting {
        float volume = 1, pitch = 1;
        float blend = 0;                // see `AudioSource::spatialBlend`
        Vector3 direction = forward;    // as the listener sees it: x to the right, z ahead
        friend bool operator==(const Setting&, const Setting&) = default;
    };
    void Set(const Setting& setting);
    /// Fades to silence within the next block that the device mixes.
    void FadeOut();
    /// Decodes the next part of a long clip. Call it every frame.
    void Feed();

    std::int32_t GetClip() const { return clip; }
    bool IsOver() const;                              // the clip has ended
    bool HasStalled() const { return hasStalled; }    // `Feed` came too late; only a new voice can go on

private:
    void Fill(unsigned buffer);
    bool IsStopped() const;

    std::int32_t clip;
    unsigned source = 0;
    std::optional<Setting> setting;
    bool isStereo;
    std::shared_ptr<const SoundBuffer> whole;    // null for a long clip

    // For a long clip.
    std::shared_ptr<const EncodedSound> sound;
    std::unique_ptr<SoundDecoder> decoder;
    std::array<unsigned, 4> pieces{};
    std::int64_t nextFrame = 0;
    bool isLooping = false;
    bool isDecoded = false;    // to its end
    bool hasStalled = false;
};

}    // namespace engine
