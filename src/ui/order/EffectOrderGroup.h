#pragma once

#include "core/Client.h"

namespace client {

/// The sorting orders that effects inside the UI share.
class EffectOrderGroup {
public:
    static void OnGameStop() {}
};

}    // namespace client
