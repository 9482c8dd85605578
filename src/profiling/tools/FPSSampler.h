#pragma once

#include "core/Client.h"
#include "engine/object/Component.h"

namespace client {

/// Samples the frame rate for the scripts.
class FPSSampler final : public Component {
public:
    static void Describe();
};

}    // namespace client
