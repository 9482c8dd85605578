/*
 * Decides whether a sound may play, chooses one of its clips and wraps it in a controller that the
 * caller still has to start. Play checks the item's own limits and then those of the group, and
 * Pick selects by playMode. The count of running plays goes up in Play and comes down through
 * ReducePlayingCount when the controller is finished. The position in the round is kept between
 * plays, so successive calls continue where the last one ended.
 */
#include "audio/items/AudioItem.h"

#include <algorithm>
#include <numeric>

#include "audio/items/AudioControllers.h"
#include "core/util/ArrayExtensions.h"
#include "engine/base/Clock.h"
#include "engine/object/Describe.h"

namespace client {

void AudioSubItem::Describe() {
    Description<AudioSubItem>("AudioSubItem")
        .Stored("audioClip", &AudioSubItem::audioClip)
        .Stored("outputAudioMixerGroup", &AudioSubItem::outputAudioMixerGroup)
        .Stored("weight", &AudioSubItem::weight)
        .Stored("volume", &AudioSubItem::volume)
        .Stored("randomVolume", &AudioSubItem::randomVolume)
        .Stored("pitch", &AudioSubItem::pitch)
        .Stored("randomPitch", &AudioSubItem::randomPitch)
        .Stored("delay", &AudioSubItem::delay)
        .Stored("randomDelay", &AudioSubItem::randomDelay)
        .Stored("startAt", &AudioSubItem::startAt)
        .Stored("randomStartAt", &AudioSubItem::randomStartAt)
        .Stored("fadeInTime", &AudioSubItem::fadeInTime)
        .Stored("fadeOutTime", &AudioSubItem::fadeOutTime);
}

void AudioItem::Describe() {
    DescribeEnum<AudioPlayMode>("AudioItem.AudioPlayMode", {{"SequencePick", AudioPlayMode::SequencePick},
                                                            {"ShufflePick", AudioPlayMode::ShufflePick},
                                                            {"RandomPick", AudioPlayMode::RandomPick},
                                                            {"SequenceLoop", AudioPlayMode::SequenceLoop},
                                                            {"ShuffleLoop", AudioPlayMode::ShuffleLoop}});
    Description<AudioItem>("AudioItem")
        .Base<Object>()
        .Stored("playMode", &AudioItem::playMode)
        .Stored("subItems", &AudioItem::subItems)
        .Stored("outputAudioMixerGroup", &AudioItem::outputAudioMixerGroup)
        .Stored("volume", &AudioItem::volume)
        .Stored("delay", &AudioItem::delay)
        .Stored("spatialBlend", &AudioItem::spatialBlend)
        .Stored("interval", &AudioItem::interval)
        .Stored("maxCount", &AudioItem::maxCount)
        .Stored("audioGroup", &AudioItem::audioGroup)
        .Property("Delay", [](const AudioItem& self) { return self.delay; })
        .Method("Play", &AudioItem::Play)
        .Method("Reset", &AudioItem::Reset)
        .Method("IsValid", &AudioItem::IsValid);
}

Ref<IAudioController> AudioItem::Play(const Ref<AudioSourcePool>& pool) {
    AudioSourcePool& sources = *pool;
    const Ref<IAudioController> refusal = AudioDummyController::Default();
    const double now = Clock::Seconds();
    if (subItems.empty() || now < lastTime + interval || (maxCount > 0 && playingCount >= maxCount)) return refusal;
    // The group is asked last because this may stop another of its sounds, which would be in vain
    // if the item's own limits refused the play.
    if (audioGroup && !audioGroup->CheckPlayableAndTryToEliminate()) return refusal;
    ++playingCount;
    lastTime = now;
    Ref<IAudioController> controller = Pick(sources);
    if (!controller) return refusal;
    if (audioGroup) audioGroup->AddPlaying(controller);
    return controller;
}

Ref<IAudioController> AudioItem::Pick(AudioSourcePool& pool) {
    const auto single = [&](const AudioSubItem& subItem, bool isLoop = false) {
        return MakeAsset<AudioSingleController>(*this, pool, subItem, isLoop);
    };
    // Also covers a list that has become shorter since the last play.
    const bool isRoundOver = index >= subItems.size();
    switch (playMode) {
        case AudioPlayMode::SequencePick:
            if (isRoundOver) index = 0;
            return single(subItems[index++]);
        case AudioPlayMode::ShufflePick:
            // The order is empty at first, and outdated if the number of clips has changed. An
            // order of 2, 0, 1 plays these clips and is then shuffled anew, so a round may begin
            // with the clip that ended the previous one.
            if (isRoundOver || sequence.size() != subItems.size()) {
                sequence.resize(subItems.size());
                std::iota(sequence.begin(), sequence.end(), 0);
                Shuffle(sequence);
                index = 0;
            }
            return single(subItems[sequence[index++]]);
        case AudioPlayMode::RandomPick:
            return single(PickByChance());
        case AudioPlayMode::SequenceLoop:
            // A single clip loops in the source itself, without the fade-out that a sequence
            // applies before the end of each clip.
            if (subItems.size() == 1) return single(subItems.front(), true);
            return MakeAsset<AudioSequenceController>(*this, pool);
        case AudioPlayMode::ShuffleLoop:
            break;
    }
    return nullptr;
}

// Subtracts the weights in turn until a random amount is used up. Weights of 1, 0 and 3 total 4:
// an amount of 2.5 leaves 1.5 after the first two clips and ends at the third, whose chance is 3
// in 4. If the total is 0, all clips are equally likely.
const AudioSubItem& AudioItem::PickByChance() const {
    float total = 0;
    for (const AudioSubItem& subItem : subItems) total += subItem.weight;
    if (total == 0) return subItems[Random::Below(static_cast<int>(subItems.size()))];
    float left = Random::Between(0, total);
    const AudioSubItem* picked = &subItems.front();
    for (const AudioSubItem& subItem : subItems) {
        // Rounding may leave a remainder after the last entry. Then the last entry with a weight is taken.
        if (subItem.weight > 0) picked = &subItem;
        left -= subItem.weight;
        if (left <= 0) break;
    }
    return *picked;
}

// The shuffled order is kept, so ShufflePick repeats it from the start if the number of clips is
// unchanged.
void AudioItem::Reset() {
    index = 0;
    lastTime = never;
    playingCount = 0;
}

// True for an empty list as well, although Play refuses such an item.
bool AudioItem::IsValid() const {
    return std::all_of(subItems.begin(), subItems.end(), [](const AudioSubItem& subItem) { return bool(subItem.audioClip); });
}

void AudioItem::SetupAudioSource(AudioSource& source, const AudioSubItem& subItem) const {
    Transform& place = source.GetTransform();
    // Removes the placement left by an earlier use of the source. A position must therefore be set
    // after this call.
    place.SetLocalPosition({});
    place.SetLocalRotation(Quaternion(1, 0, 0, 0));
    place.SetLocalScale(Vector3(1));
    source.SetClip(subItem.audioClip);
    source.mixerGroup = subItem.outputAudioMixerGroup ? subItem.outputAudioMixerGroup : outputAudioMixerGroup;
    // An item volume of 0.5, a clip volume of 0.8 and a randomVolume of 0.1 give 0.35 to 0.45.
    // AudioItemPlayer::Play reads the result as the full volume, so this must come first.
    source.SetVolume(volume * subItem.GetVolume());
    source.SetPitch(subItem.GetPitch());
    source.SetTime(subItem.GetStartAt());
    source.spatialBlend = spatialBlend;
}

}    // namespace client
