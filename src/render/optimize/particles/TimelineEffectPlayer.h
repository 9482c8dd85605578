#pragma once

#include "core/Client.h"
#include "engine/object/Component.h"

namespace client {

/// Keeps the time of an effect for a timeline that content was made with.
class TimelineEffectPlayer final : public Component {
public:
    static void Describe();
    float time = 0;
};

}    // namespace client
