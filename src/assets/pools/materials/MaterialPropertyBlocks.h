#pragma once

#include "core/Client.h"

namespace client {

/// Overrides of material values for single renderers.
class MaterialPropertyBlocks {
public:
    static void Update() {}
    static void OnPipelineMonitorRenderBegin() {}
    static void OnGameStop() {}

    /// Effects with the same values share a block.
    static inline bool isUseSharedProperytBlock = true;
};

}    // namespace client
