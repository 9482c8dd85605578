#pragma once

#include <limits>
#include <vector>

#include "audio/items/IAudioController.h"

namespace client {

inline constexpr double never = -std::numeric_limits<double>::infinity();    // as the time of the last play

/// A family of sounds that together may be heard only so often.
class AudioGroup final : public Object {
public:
    /// What happens when it is full.
    enum class EliminationMode {
        SkipCurrent,       // the new sound is refused
        StopByLeftTime,    // the one with the least time left makes room
    };

    static void Describe();

    /// Whether one more may play; room is made if the mode says so.
    bool CheckPlayableAndTryToEliminate();
    void AddPlaying(const Ref<IAudioController>& controller);
    void StopPlaying(const Ref<IAudioController>& controller);

    EliminationMode eliminationMode = EliminationMode::SkipCurrent;
    float interval = 0;    // seconds from one play to the next
    int maxCount = 0;      // most plays at once; 0 for any number

private:
    bool IsPlayable() const;

    std::vector<Ref<IAudioController>> playgings;    // only where one may have to make room
    double lastTime = never;
    int playingCount = 0;
};

}    // namespace client
