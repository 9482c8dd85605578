#pragma once

#include "engine/object/Component.h"

namespace engine {

enum class PlayState { Paused, Playing, Delayed };

/// Holds where a timeline stands.
class TimelineDirector final : public Component {
public:
    static void Describe();

    double time = 0, duration = 0;    // in seconds
    PlayState state = PlayState::Paused;
};

}    // namespace engine
