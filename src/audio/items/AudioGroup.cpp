/*
 * Limits how many sounds of a group play at once and how closely their starts follow each other.
 * AudioItem::Play first asks CheckPlayableAndTryToEliminate, then registers the new controller
 * with AddPlaying; FinshAudio of the controller undoes this with StopPlaying. A sound that is
 * fading out still counts until then, so the count can exceed maxCount for a while.
 */
#include "audio/items/AudioGroup.h"

#include "engine/base/Clock.h"
#include "engine/object/Describe.h"

namespace client {

void AudioGroup::Describe() {
    DescribeEnum<EliminationMode>("AudioGroup.EliminationMode", {{"SkipCurrent", EliminationMode::SkipCurrent},
                                                                 {"StopByLeftTime", EliminationMode::StopByLeftTime}});
    Description<AudioGroup>("AudioGroup")
        .Base<Object>()
        .Stored("eliminationMode", &AudioGroup::eliminationMode)
        .Stored("interval", &AudioGroup::interval)
        .Stored("maxCount", &AudioGroup::maxCount);
}

bool AudioGroup::IsPlayable() const {
    // Before the first play lastTime is minus infinity, so the interval can't block it.
    return Clock::Seconds() >= lastTime + interval && (maxCount <= 0 || playingCount < maxCount);
}

bool AudioGroup::CheckPlayableAndTryToEliminate() {
    if (IsPlayable()) return true;
    Ref<IAudioController> first;
    bool isRoomComing = false;
    float leastTime = std::numeric_limits<float>::max();
    for (const Ref<IAudioController>& controller : playgings) {
        if (!controller || !controller->IsPlaying()) continue;
        // Stopping it again would restart its fade-out.
        if (controller->IsStopping()) {
            isRoomComing = true;
            continue;
        }
        const float left = controller->GetLeftTime();
        // With 4, 1.5 and 1.5 seconds left, the earlier of the two equal sounds is stopped.
        if (left < 0 || left >= leastTime) continue;
        first = controller;
        leastTime = left;
    }
    if (first) first->Stop();
    // In the mode SkipCurrent the list is empty, so the new sound is refused here.
    return first || isRoomComing;
}

void AudioGroup::AddPlaying(const Ref<IAudioController>& controller) {
    ++playingCount;
    lastTime = Clock::Seconds();
    if (eliminationMode == EliminationMode::StopByLeftTime) playgings.push_back(controller);
}

void AudioGroup::StopPlaying(const Ref<IAudioController>& controller) {
    --playingCount;
    std::erase(playgings, controller);
}

}    // namespace client
