#pragma once

#include "engine/graphics/components/Camera.h"
#include "engine/graphics/volumes/VolumeStack.h"
#include "render/post/IPost.h"
#include "render/post/UberData.h"

namespace client {

/// Spreads what is bright in the picture over a row of ever smaller ones and back, and leaves the glow in a texture.
class BloomPost final : public IPost {
public:
    BloomPost(UberData& uberData, const VolumeStack& volumes) : uberData(uberData), volumes(volumes) {}

    bool IsOpening(PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext& pipelineContext) override;
    void Execute(ProcessStep processStep, PipelineContext& pipelineContext) override;
    void ReleaseRT();

private:
    static constexpr int mostLevels = 8;

    /// The main camera's glow may be that of an earlier frame.
    bool MustRender(const PipelineContext& pipelineContext);
    void Render(PipelineContext& pipelineContext);
    void CreateRT(int width, int height, TextureFormat format);
    void ApplyToUber();

    UberData& uberData;
    const VolumeStack& volumes;
    const Bloom* bloom = nullptr;
    float passTime = 0.1f;    // seconds since the main camera's last one, at first with some credit
    Ref<RenderTexture> postRT;
    Ref<Camera> postCamera;    // whose glow it is
};

}    // namespace client
