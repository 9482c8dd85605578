#pragma once

#include "engine/graphics/components/Camera.h"
#include "engine/graphics/volumes/VolumeStack.h"
#include "render/post/IPost.h"
#include "render/post/UberData.h"

namespace client {

/// Bloom: scales the bright parts of the picture down in several steps and up again, and leaves the glow in a texture.
class BloomPost final : public IPost {
public:
    BloomPost(UberData& uberData, const VolumeStack& volumes) : uberData(uberData), volumes(volumes) {}

    bool IsOpening(PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext& pipelineContext) override;
    void Execute(ProcessStep processStep, PipelineContext& pipelineContext) override;
    void ReleaseRT();

private:
    static constexpr int mostLevels = 8;

    /// Whether the glow must be drawn in this frame. The main camera may reuse the one of an earlier frame.
    bool MustRender(const PipelineContext& pipelineContext);
    void Render(PipelineContext& pipelineContext);
    void CreateRT(int width, int height, TextureFormat format);
    void ApplyToUber();

    UberData& uberData;
    const VolumeStack& volumes;
    const Bloom* bloom = nullptr;
    float passTime = 0.1f;    // seconds since the main camera's last glow; reset to a start value while bloom is off
    Ref<RenderTexture> postRT;
    Ref<Camera> postCamera;    // the camera that `postRT` was drawn for
};

}    // namespace client
