#pragma once

#include "core/Client.h"
#include "engine/animation/TimelineDirector.h"

namespace client {

/// Lets one timeline follow on another that holds its last moment.
class CGNext final : public Component {
public:
    static void Describe();
    Ref<TimelineDirector> current, next;
    void OnFrame() override;
};

}    // namespace client
