#pragma once

#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioMixer.h"
#include "engine/object/Component.h"

namespace engine {

/// Plays a clip at the place of its object.
///     AudioSource& mill = *object.AddComponent<AudioSource>();
///     mill.SetClip(creak);
///     mill.spatialBlend = 1;
///     mill.Play();
/// Whether and where it plays follows the clock alone: it is the same without a sound card, and when so many play that some are
/// not heard. Deactivating it stops it.
class AudioSource final : public Component {
public:
    static void Describe();

    float spatialBlend = 0;    // 0: the same everywhere; 1: heard from its place, and fading with distance
    Ref<AudioMixerGroup> mixerGroup;
    bool isPlayOnAwake = true;    // each time it is enabled

    const Ref<AudioClip>& GetClip() const { return clip; }
    /// Another clip, or none, stops what plays.
    void SetClip(Ref<AudioClip> newClip);
    bool IsLooping() const { return isLooping; }
    void SetLooping(bool loops);
    float GetVolume() const { return volume; }
    void SetVolume(float newVolume);    // 0 to 1; what lies outside is brought in
    float GetPitch() const { return pitch; }
    void SetPitch(float newPitch);    // also the speed; 0.1 to 10

    /// From the beginning, or from the time that was set while it was silent. Nothing happens without a clip, or while inactive.
    void Play() { PlayDelayed(0); }
    void PlayDelayed(float seconds);
    void Stop();
    /// Also while it waits for its delayed start. A loop plays until it is stopped.
    bool IsPlaying() const;
    /// Where in the clip it is, in seconds; 0 after the end.
    float GetTime() const;
    /// Goes there. A time behind the end is the end, or in a loop some later round.
    void SetTime(float seconds);

    void OnLoaded() override;
    void OnEnabled() override;
    void OnDisabled() override { Stop(); }

private:
    friend class Sound;
    double FindPosition() const;
    void Settle();
    bool IsDelayed() const;
    bool HasWhatToPlay() const;
    double FindVoiceStart(bool isFirst) const;
    double FindEnd() const;

    Ref<AudioClip> clip;
    bool isLooping = false;
    float volume = 1, pitch = 1;

    bool isStarted = false;    // and not stopped; whether it still plays, the clock says
    double position = 0;       // in the clip, at the time `since`
    double since = 0;          // by the clock; a delayed start lies ahead
    unsigned start = 0;        // grows with each start and jump
    bool isKnownToSound = false;
};

}    // namespace engine
