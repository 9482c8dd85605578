#pragma once

#include "core/Client.h"
#include "engine/animation/TimelineDirector.h"

namespace client {

/// Starts a timeline when another one, which holds its last frame, has ended.
class CGNext final : public Component {
public:
    static void Describe();
    Ref<TimelineDirector> current, next;
    void OnFrame() override;
};

}    // namespace client
