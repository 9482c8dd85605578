#pragma once

#include "core/Client.h"

namespace client {

/// Thins out what engine scenes draw.
class SceneOptimizeMgr {
public:
    static void OnPipelineMonitorRenderBegin() {}
};

}    // namespace client
