#include "render/features/screen/BlurSteps.h"

namespace client {

BlurSteps::BlurSteps(const PipelineContext& context, float factor, int width, int height)
    : material(context.resources->featureMaterials.blur),
      down(0, factor / 512, 0, 0),
      across(factor / (static_cast<float>(std::max(width, 1)) / static_cast<float>(std::max(height, 1))) / 512, 0, 0, 0) {}

void BlurSteps::Record(CommandBuffer& cmd, const TargetId& from, const TargetId& between, const TargetId& to) const {
    static const PropertyId offsetsID = "_Offsets";
    cmd.SetGlobalVector(offsetsID, down);
    cmd.Blit(from, between, material);
    cmd.SetGlobalVector(offsetsID, across);
    cmd.Blit(between, to, material);
}

}    // namespace client
