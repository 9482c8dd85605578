#pragma once

#include "render/pipeline/PipelineContext.h"

namespace client {

/// Blurs a picture in two passes, first vertically, then horizontally, by the same distance on the screen.
///     const BlurSteps blur(context, factor, width, height);
///     blur.Record(*cmd, picture, between, picture);
class BlurSteps {
public:
    /// `factor` is the distance of the kernel's samples in 1/512 of the picture's height. Only the ratio of `width` and `height`
    /// matters.
    BlurSteps(const PipelineContext& context, float factor, int width, int height);
    void Record(CommandBuffer& cmd, const TargetId& from, const TargetId& between, const TargetId& to) const;

private:
    const Ref<Material>& material;
    Vector4 down, across;
};

}    // namespace client
