#pragma once

#include "core/Client.h"

namespace client {

/// Sorts the canvases, models and effects of screens that lie over each other.
class OverrideOrderGroupMgr {
public:
    static void OnGameStartup() {}
    static void OnGameStop() {}
};

}    // namespace client
