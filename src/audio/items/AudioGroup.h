#pragma once

#include <limits>
#include <vector>

#include "audio/items/IAudioController.h"

namespace client {

inline constexpr double never = -std::numeric_limits<double>::infinity();    // the time of the last play, before the first one

/// A group of sounds with a common limit on how many of them play, and how often.
class AudioGroup final : public Object {
public:
    /// What happens when the group is full.
    enum class EliminationMode {
        SkipCurrent,       // refuse the new sound
        StopByLeftTime,    // stop the sound with the least time left
    };

    static void Describe();

    /// Whether another sound may play. Depending on the mode, this stops one to make room.
    bool CheckPlayableAndTryToEliminate();
    void AddPlaying(const Ref<IAudioController>& controller);
    void StopPlaying(const Ref<IAudioController>& controller);

    EliminationMode eliminationMode = EliminationMode::SkipCurrent;
    float interval = 0;    // minimum seconds between the starts of two sounds
    int maxCount = 0;      // maximum number of sounds at the same time; 0: no limit

private:
    bool IsPlayable() const;

    std::vector<Ref<IAudioController>> playgings;    // filled only in the mode `StopByLeftTime`
    double lastTime = never;
    int playingCount = 0;
};

}    // namespace client
