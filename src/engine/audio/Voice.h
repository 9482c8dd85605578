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

/// One sound as the open `OutputDevice` plays it, from some place in its clip on. Short clips lie in the device whole, long ones
/// are decoded a second ahead.
class Voice {
public:
    /// The sound of a clip, by whose id the device remembers it.
    Voice(std::int32_t clip, const std::shared_ptr<const EncodedSound>& sound, bool isLooping, double fromSecond);
    Voice(const Voice&) = delete;
    ~Voice();

    struct Setting {
        float volume = 1, pitch = 1;
        float blend = 0;                // as in `AudioSource`
        Vector3 direction = forward;    // as the listener sees it: x to the right, z ahead
        friend bool operator==(const Setting&, const Setting&) = default;
    };
    void Set(const Setting& setting);
    /// It is silent within the next piece that the device mixes.
    void FadeOut();
    /// Decodes on. Call it every frame.
    void Feed();

    std::int32_t GetClip() const { return clip; }
    bool IsOver() const;                              // the clip has ended
    bool HasStalled() const { return hasStalled; }    // nobody fed it in time: it takes a new one to go on

private:
    void Fill(unsigned buffer);
    bool IsStopped() const;

    std::int32_t clip;
    unsigned source = 0;
    std::optional<Setting> setting;
    bool isStereo;
    std::shared_ptr<const SoundBuffer> whole;    // of a short clip

    // Of a long one.
    std::shared_ptr<const EncodedSound> sound;
    std::unique_ptr<SoundDecoder> decoder;
    std::array<unsigned, 4> pieces{};
    std::int64_t nextFrame = 0;
    bool isLooping = false;
    bool isDecoded = false;    // to its end
    bool hasStalled = false;
};

}    // namespace engine
