#pragma once

#include <algorithm>
#include <vector>

#include "audio/items/AudioGroup.h"
#include "audio/items/AudioSourcePool.h"
#include "engine/base/Random.h"

namespace client {

/// One of the clips of a sound. Each "random" value is the largest amount that is randomly added or subtracted.
struct AudioSubItem {
    static void Describe();

    Ref<AudioClip> audioClip;
    Ref<AudioMixerGroup> outputAudioMixerGroup;    // null: use that of the item
    float weight = 0;                              // for `RandomPick`, relative to the other clips
    float volume = 1, randomVolume = 0;
    float pitch = 1, randomPitch = 0;
    // In seconds.
    float delay = 0, randomDelay = 0;
    float startAt = 0, randomStartAt = 0;     // position in the clip
    float fadeInTime = 0, fadeOutTime = 0;    // a sequence also fades out before the end of each clip

    // Each call returns a new random value.
    float GetVolume() const { return volume + Random::Between(-1, 1) * randomVolume; }
    float GetPitch() const { return pitch + Random::Between(-1, 1) * randomPitch; }
    float GetDelay() const { return delay + Random::Between(-1, 1) * randomDelay; }
    float GetStartAt() const { return startAt + Random::Between(-1, 1) * randomStartAt; }
};

/// A sound as made by designers: its clips, how one is chosen, and how often the sound may play.
///     Ref<IAudioController> steps = item->Play(pool);    // see IAudioController.h
class AudioItem final : public Object {
public:
    enum class AudioPlayMode {
        SequencePick,    // each play takes the next clip
        ShufflePick,     // each play takes the next clip of a random order, which changes after each round
        RandomPick,
        SequenceLoop,    // plays all clips in turn until it is stopped
        ShuffleLoop,     // not supported, plays nothing
    };

    static void Describe();

    /// Returns a controller, but does not start the sound. If the sound may not play now, returns a controller that does nothing,
    /// so callers need no check.
    Ref<IAudioController> Play(const Ref<AudioSourcePool>& pool);
    /// Resets the number and time of previous plays, and starts with the first clip again.
    void Reset();
    /// Whether every entry has a clip.
    bool IsValid() const;

    void SetupAudioSource(AudioSource& source, const AudioSubItem& subItem) const;
    /// After `Reset`, the count may already be 0 when an earlier play ends.
    void ReducePlayingCount() { playingCount = std::max(0, playingCount - 1); }

    AudioPlayMode playMode = AudioPlayMode::SequencePick;
    std::vector<AudioSubItem> subItems;
    Ref<AudioMixerGroup> outputAudioMixerGroup;
    float volume = 1;          // multiplies the volume of all clips
    float delay = 0;           // added to the delay of all clips
    float spatialBlend = 0;    // 1: fully positional
    float interval = 0;        // minimum seconds between the starts of two plays
    int maxCount = 0;          // maximum number of plays at the same time; 0: no limit
    Ref<AudioGroup> audioGroup;

private:
    Ref<IAudioController> Pick(AudioSourcePool& pool);
    const AudioSubItem& PickByChance() const;

    std::vector<int> sequence;    // the random order of this round
    std::size_t index = 0;        // the next clip of the round
    double lastTime = never;
    int playingCount = 0;
};

}    // namespace client
