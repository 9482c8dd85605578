#include "engine/audio/AudioSource.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/audio/Sound.h"
#include "engine/base/Clock.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace engine {
namespace {

// In seconds. Sums of frame times are inexact, so a sound that ends with a frame could otherwise last one frame longer.
constexpr double tolerance = 1e-5;

float Clamped(float value, float lowest, float highest, float old) {
    return std::isnan(value) ? old : std::clamp(value, lowest, highest);
}

}    // namespace

void AudioSource::Describe() {
    Description<AudioSource>("AudioSource")
        .Base<Component>()
        .Field("clip", &AudioSource::clip, &AudioSource::SetClip)
        .Field("isLooping", &AudioSource::isLooping, &AudioSource::SetLooping)
        .Field("volume", &AudioSource::volume, &AudioSource::SetVolume)
        .Field("pitch", &AudioSource::pitch, &AudioSource::SetPitch)
        .Field("spatialBlend", &AudioSource::spatialBlend)
        .Field("mixerGroup", &AudioSource::mixerGroup)
        .Field("isPlayOnAwake", &AudioSource::isPlayOnAwake)
        .Property("isPlaying", &AudioSource::IsPlaying)
        .Property("time", &AudioSource::GetTime, &AudioSource::SetTime)
        .Method("Play", &AudioSource::Play)
        .Method("PlayDelayed", &AudioSource::PlayDelayed)
        .Method("Stop", &AudioSource::Stop);
}

void AudioSource::SetClip(Ref<AudioClip> newClip) {
    if (newClip && newClip == clip) return;
    Stop();
    clip = std::move(newClip);
}

void AudioSource::SetLooping(bool loops) {
    if (loops == isLooping) return;
    StorePosition();
    isLooping = loops;
    ++start;
}

void AudioSource::SetVolume(float newVolume) { volume = Clamped(newVolume, 0, 1, volume); }

void AudioSource::SetPitch(float newPitch) {
    if (newPitch == pitch) return;
    StorePosition();
    pitch = Clamped(newPitch, 0.1f, 10, pitch);
}

void AudioSource::PlayDelayed(float seconds) {
    if (!clip || !IsEnabled() || !owner.IsActive()) return;
    if (isStarted) position = 0;
    isStarted = true;
    since = Clock::Seconds() + std::max(0.0f, seconds);
    ++start;
    Sound::Add(*this);
}

void AudioSource::Stop() {
    isStarted = false;
    position = 0;
    ++start;
}

// Not limited to the clip: beyond its length when the sound has ended, or when a loop has started over.
double AudioSource::FindPosition() const { return position + std::max(0.0, Clock::Seconds() - since) * pitch; }

bool AudioSource::IsPlaying() const { return isStarted && clip && (isLooping || FindPosition() < clip->length - tolerance); }

// Stores the current position. Called before changing the pitch or looping, which must not affect the time already played.
void AudioSource::StorePosition() {
    if (!isStarted) return;
    if (!IsPlaying()) return Stop();
    position = isLooping && clip->length > 0 ? std::fmod(FindPosition(), clip->length) : FindPosition();
    since = std::max(since, Clock::Seconds());
}

float AudioSource::GetTime() const {
    if (!isStarted) return static_cast<float>(position);
    if (!IsPlaying()) return 0;
    const double now = FindPosition();
    return static_cast<float>(isLooping && clip->length > 0 ? std::fmod(now, clip->length) : now);
}

void AudioSource::SetTime(float seconds) {
    if (!clip || std::isnan(seconds)) return;
    StorePosition();
    ++start;
    position = std::max(0.0f, seconds);
    position = isLooping && clip->length > 0 && std::isfinite(seconds) ? std::fmod(position, clip->length)
                                                                       : std::min<double>(position, clip->length);
}

bool AudioSource::IsDelayed() const { return Clock::Seconds() < since - tolerance; }

// Whether anything is left to play from the start position on. True even if the sound has already ended by the clock.
bool AudioSource::HasSoundLeft() const { return isStarted && clip && (isLooping || position < clip->length - tolerance); }

// A sound becomes audible in the first update after its start. After a long frame that is late, so a new sound then plays from
// its start position. Otherwise a short click would be over before it is heard.
double AudioSource::FindVoiceStart(bool isFirst) const {
    const double place = isFirst ? position : FindPosition();
    return isLooping && clip->length > 0 ? std::fmod(place, clip->length) : place;
}

double AudioSource::FindEnd() const {
    if (isLooping || !clip) return std::numeric_limits<double>::infinity();
    return since + (clip->length - position) / pitch - tolerance;
}

void AudioSource::OnLoaded() {
    volume = Clamped(volume, 0, 1, 1);
    pitch = Clamped(pitch, 0.1f, 10, 1);
}

void AudioSource::OnEnabled() {
    if (isPlayOnAwake && !IsPlaying()) Play();
}

}    // namespace engine
