#pragma once

#include <algorithm>
#include <vector>

#include "audio/items/AudioGroup.h"
#include "audio/items/AudioSourcePool.h"
#include "engine/base/Random.h"

namespace client {

/// One of the clips that a sound chooses from. What is "random" is added or taken away by chance, up to that much.
struct AudioSubItem {
    static void Describe();

    Ref<AudioClip> audioClip;
    Ref<AudioMixerGroup> outputAudioMixerGroup;    // none: the item's
    float weight = 0;                              // in `RandomPick`, beside those of the others
    float volume = 1, randomVolume = 0;
    float pitch = 1, randomPitch = 0;
    // In seconds.
    float delay = 0, randomDelay = 0;
    float startAt = 0, randomStartAt = 0;     // in the clip
    float fadeInTime = 0, fadeOutTime = 0;    // a sequence fades out before the end of each clip too

    // Drawn anew by each call.
    float GetVolume() const { return volume + Random::Between(-1, 1) * randomVolume; }
    float GetPitch() const { return pitch + Random::Between(-1, 1) * randomPitch; }
    float GetDelay() const { return delay + Random::Between(-1, 1) * randomDelay; }
    float GetStartAt() const { return startAt + Random::Between(-1, 1) * randomStartAt; }
};

/// A sound as designers make it: clips to choose from, how to choose, and how often it may be heard.
///     Ref<IAudioController> steps = item->Play(pool);    // see IAudioController.h
class AudioItem final : public Object {
public:
    enum class AudioPlayMode {
        SequencePick,    // each play has the next one
        ShufflePick,     // the same, in an order that is new in each round
        RandomPick,
        SequenceLoop,    // all in turn, until it is stopped
        ShuffleLoop,     // plays nothing
    };

    static void Describe();

    /// Does not start it. A refused play gets a controller that does nothing, so callers need not ask.
    Ref<IAudioController> Play(const Ref<AudioSourcePool>& pool);
    /// Forgets how often and when it was played, and begins with the first clip.
    void Reset();
    /// Whether there is a clip for every choice.
    bool IsValid() const;

    void SetupAudioSource(AudioSource& source, const AudioSubItem& subItem) const;
    /// Of a play that `Reset` has forgotten nothing is left to take away.
    void ReducePlayingCount() { playingCount = std::max(0, playingCount - 1); }

    AudioPlayMode playMode = AudioPlayMode::SequencePick;
    std::vector<AudioSubItem> subItems;
    Ref<AudioMixerGroup> outputAudioMixerGroup;
    float volume = 1;          // a factor for all
    float delay = 0;           // added to all
    float spatialBlend = 0;    // 1: heard from its place
    float interval = 0;        // seconds from one play to the next
    int maxCount = 0;          // most plays at once; 0 for any number
    Ref<AudioGroup> audioGroup;

private:
    Ref<IAudioController> Pick(AudioSourcePool& pool);
    const AudioSubItem& PickByChance() const;

    std::vector<int> sequence;    // the order of this round
    std::size_t index = 0;        // the next choice
    double lastTime = never;
    int playingCount = 0;
};

}    // namespace client
