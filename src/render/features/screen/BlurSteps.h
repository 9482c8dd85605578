#pragma once

#include "render/pipeline/PipelineContext.h"

namespace client {

/// Blurs a picture in two steps, first up and down, then sideways, as far on the screen either way.
///     const BlurSteps blur(context, factor, width, height);
///     blur.Record(*cmd, picture, between, picture);
class BlurSteps {
public:
    /// The step of the kernel in 1/512 of the picture's height, and its size, of which only the proportions count.
    BlurSteps(const PipelineContext& context, float factor, int width, int height);
    void Record(CommandBuffer& cmd, const TargetId& from, const TargetId& between, const TargetId& to) const;

private:
    const Ref<Material>& material;
    Vector4 down, across;
};

}    // namespace client
