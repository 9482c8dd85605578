#pragma once

#include "render/settings/PipelineResources.h"

namespace client {

/// The game's additions to the pipeline's resources, as the `userResources` of a pipeline asset.
class JxPipelineResources final : public BasePipelineResources {
public:
    static void Describe();

    std::vector<std::string> renderingLayerMaskNames;

    /// The game's names go behind those of the pipeline, as far as there is room.
    void GetRenderingLayerMaskNames(std::vector<std::string>& names) override;
};

}    // namespace client
