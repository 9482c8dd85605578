#pragma once

#include "core/Client.h"
#include "engine/object/Component.h"

namespace client {

/// Stores the time of an effect for timelines. Some content contains this component.
class TimelineEffectPlayer final : public Component {
public:
    static void Describe();
    float time = 0;
};

}    // namespace client
