#pragma once

#include "render/settings/PipelineResources.h"

namespace client {

/// The game's additions to the pipeline's resources, as the `userResources` of a pipeline asset.
class JxPipelineResources final : public BasePipelineResources {
public:
    static void Describe();

    std::vector<std::string> renderingLayerMaskNames;

    /// Writes the game's names after those of the pipeline, as far as they fit.
    void GetRenderingLayerMaskNames(std::vector<std::string>& names) override;
};

}    // namespace client
