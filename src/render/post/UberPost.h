#pragma once

#include "render/post/UberData.h"
#include "render/targets/RenderTarget.h"

namespace client {

/// Applies all effects to the picture in one pass. That pass also copies the picture to the screen, unless a later camera draws
/// into the same texture.
class UberPost final : public IExecute, public IBlit {
public:
    explicit UberPost(UberData& uberData) : uberData(uberData) {}

    void Execute(ProcessStep processStep, PipelineContext& pipelineContext) override;
    void BlitToBackBuffer(PipelineContext& pipelineContext, const TargetId& colorRT) override;

private:
    Ref<Material> SetupRender(PipelineContext& pipelineContext, CommandBuffer& cmd);
    void BlitToNextImtermediate(PipelineContext& pipelineContext);

    UberData& uberData;
};

}    // namespace client
