#pragma once

#include <memory>

#include "engine/graphics/drawing/RenderPipeline.h"
#include "render/pipeline/ForwardRender.h"

namespace client {

/// The client's own pipeline. While the render engine is not running, it only clears the screen.
class QevRenderPipeline final : public RenderPipeline {
public:
    explicit QevRenderPipeline(const Ref<QevRenderPipelineAsset>& pipelineAsset) : pipelineAsset(pipelineAsset) {}

    void Render(RenderContext& context, std::span<Camera* const> cameras) override;
    void Dispose() override;

private:
    bool TryInitialize();

    Ref<QevRenderPipelineAsset> pipelineAsset;
    std::unique_ptr<ForwardRender> forwardRender;    // created with the first frame that is drawn
};

}    // namespace client
