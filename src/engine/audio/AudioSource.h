#pragma once

#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioMixer.h"
#include "engine/object/Component.h"

namespace engine {

/// Plays a clip at the position of its scene object.
///     AudioSource& mill = *object.AddComponent<AudioSource>();
///     mill.SetClip(creak);
///     mill.spatialBlend = 1;
///     mill.Play();
/// Whether it is playing, and its position in the clip, depend on the clock alone. They are the same without a sound card, and
/// when so many sources play that some are not heard. Disabling the source stops it.
class AudioSource final : public Component {
public:
    static void Describe();

    float spatialBlend = 0;    // 0: equally loud everywhere; 1: heard from its position, and quieter with distance
    Ref<AudioMixerGroup> mixerGroup;
    bool isPlayOnAwake = true;    // plays each time it is enabled

    const Ref<AudioClip>& GetClip() const { return clip; }
    /// Setting another clip, or null, stops playback.
    void SetClip(Ref<AudioClip> newClip);
    bool IsLooping() const { return isLooping; }
    void SetLooping(bool loops);
    float GetVolume() const { return volume; }
    void SetVolume(float newVolume);    // clamped to 0 to 1
    float GetPitch() const { return pitch; }
    void SetPitch(float newPitch);    // also changes the speed; clamped to 0.1 to 10

    /// Starts from the beginning, or from the time set with `SetTime` while the source was stopped. Does nothing without a clip,
    /// or while the source is inactive.
    void Play() { PlayDelayed(0); }
    void PlayDelayed(float seconds);
    void Stop();
    /// Also true while a delayed start is pending. A loop plays until it is stopped.
    bool IsPlaying() const;
    bool IsDelayed() const;
    /// The position in the clip, in seconds; 0 after the end.
    float GetTime() const;
    /// Moves to a position in the clip. A time beyond the end means the end; a loop wraps around instead.
    void SetTime(float seconds);

    void OnLoaded() override;
    void OnEnabled() override;
    void OnDisabled() override { Stop(); }

private:
    friend class Sound;
    double FindPosition() const;
    void StorePosition();
    bool HasSoundLeft() const;
    double FindVoiceStart(bool isFirst) const;
    double FindEnd() const;

    Ref<AudioClip> clip;
    bool isLooping = false;
    float volume = 1, pitch = 1;

    bool isStarted = false;    // by `Play`, and not stopped since; it may have ended by itself
    double position = 0;       // in the clip, in seconds, at the time `since`
    double since = 0;          // in clock time; in the future while a start is delayed
    unsigned start = 0;        // counts starts, stops and jumps, so that `Sound` notices them
    bool isRegistered = false;
};

}    // namespace engine
