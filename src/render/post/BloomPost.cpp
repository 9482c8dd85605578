/*
 * Draws a glow from the bright parts of a camera's picture and passes it on through `uberData`.
 * `IsOpening` must return true before a camera's render step, because it fetches the `bloom`
 * settings that the drawing and `ApplyToUber` read without a check. `Render` filters the picture,
 * blurs it down a chain of ever smaller textures and joins them upwards into `postRT`. This
 * texture outlives the frame, so `MustRender` can skip the drawing for the main camera while the
 * settings are still passed on.
 */
#include "render/post/BloomPost.h"

#include <cmath>

#include "engine/base/Clock.h"
#include "engine/graphics/shading/ShaderVariants.h"
#include "render/pipeline/Cameras.h"
#include "render/pipeline/PipelineContext.h"
#include "render/targets/RenderTarget.h"
#include "render/targets/RenderTextures.h"

namespace client {
namespace {

// The values are handed to `Blit` as pass numbers, so their order must match the passes of the
// bloom shader.
enum BloomPass { Prefilter, BlurAcross, BlurDown, Join };

struct BloomConstantBuffer {
    PropertyId bloomParams = "_Params", mainTexLowMip = "_MainTexLowMip";
    // One name for each possible level. The size 8 must stay at least as large as `mostLevels`, or
    // `Render` would index past the end.
    std::array<PropertyId, 8> bloomMipUp, bloomMipDown;

    BloomConstantBuffer() {
        for (int i = 0; i < 8; ++i) {
            bloomMipUp[i] = Format("_BloomMipUp{0}", i);
            bloomMipDown[i] = Format("_BloomMipDown{0}", i);
        }
    }
};
const BloomConstantBuffer bloomIds;

}    // namespace

bool BloomPost::IsOpening(PipelineContext& pipelineContext) {
    using enum PipelinePostProcessingSetting::PostProcessingFlag;
    if (!pipelineContext.postProcessing.IsOpenPostComponent(pipelineContext, Bloom)) {
        // While bloom is off, the timer stays at its start value, so the wait after switching on
        // doesn't depend on how long it was off.
        passTime = pipelineContext.setting->resetFrameTime;
        return false;
    }
    bloom = volumes.Find<client::Bloom>();
    if (!bloom || !bloom->IsActive()) return false;
    // Both shaders are needed: one draws the glow, the other lays it over the picture. Until the
    // variants of both are ready, bloom counts as closed.
    const auto isReady = [&](const Ref<Shader>& shader) {
        return shader && ShaderVariants::AreReady(*pipelineContext.TryGetSharedMaterial(shader));
    };
    const PipelineResources::PostShaders& shaders = pipelineContext.resources->postShaders;
    return isReady(shaders.bloom) && isReady(shaders.uber);
}

AttributeFlag BloomPost::GetAttributeFlag(PipelineContext&) { return AttributeFlag::Intermediate | AttributeFlag::HDR; }

void BloomPost::Execute(ProcessStep processStep, PipelineContext& pipelineContext) {
    if (processStep == ProcessStep::PipelineDispose) ReleaseRT();
    if (processStep != ProcessStep::CamerRender) return;
    if (MustRender(pipelineContext)) Render(pipelineContext);
    // Needed even when the glow is reused, because `PostProcessing` clears `uberData` for each
    // camera.
    ApplyToUber();
}

bool BloomPost::MustRender(const PipelineContext& pipelineContext) {
    const int frameRate = pipelineContext.postProcessing.bloomFrameRate;
    if (!pipelineContext.setting->enableLimitFrameRate || !pipelineContext.isMainCamera || frameRate <= 0) return true;
    // A rate of 30 gives an interval of about 0.033 seconds, so at 60 frames per second roughly
    // every second frame draws a new glow. One frame adds at most one interval, so a long pause
    // doesn't pile up time to catch up on.
    const float interval = 1.0f / static_cast<float>(frameRate);
    // Real time, as the camera may turn while the game time stands still.
    passTime += std::min(Clock::UnscaledFrameTime(), interval);
    // Too early for a new glow, unless there is none yet or the last one shows another camera's
    // picture.
    if (passTime < interval) return !postRT || postCamera != pipelineContext.camera;
    // Subtracting keeps the remainder, which holds the average rate closer to the wanted one than
    // a reset to zero.
    passTime -= interval;
    return true;
}

void BloomPost::Render(PipelineContext& pipelineContext) {
    const PipelinePostProcessingSetting& setting = pipelineContext.postProcessing;
    const RenderTextures::Size full = RenderTextures::GetRenderTextureSize(setting.bloomPrefilterSize);
    const int width = std::max(full.width, 1), height = std::max(full.height, 1);
    // One level less than the longer side has halvings: 512 gives 9 - 1 = 8, and 300 gives 7 after
    // rounding down. A side of 1 gives -1, which the next line raises to 1.
    const int wanted = static_cast<int>(std::floor(std::log2(std::max(width, height)) - 1));
    const int levels = std::clamp(wanted, 1, std::clamp(setting.bloomPyramidSize, 1, mostLevels));

    const Ref<Material> material = pipelineContext.TryGetSharedMaterial(pipelineContext.resources->postShaders.bloom);
    const float gamma = bloom->threshold.Get(), threshold = ToLinear(Color{gamma, gamma, gamma, 1}).r;
    // Scatter is squeezed into 0.05 to 0.95, so 0.5 stays 0.5 and 1 becomes 0.95. The threshold is
    // set as a gamma value but compared in linear light, hence the conversion above.
    material->properties.SetVector(bloomIds.bloomParams,
                                   {Lerp(0.05f, 0.95f, bloom->scatter.Get()), bloom->clamp.Get(), threshold, threshold * 0.5f});

    const TextureFormat format = RenderTextures::GetRenderTextureFormat(ColorRtForamt::RGB111110Float, false);
    CreateRT(width, height, format);
    postCamera = pipelineContext.camera;

    const auto cmd = CommandBuffer::Take("PostPosing Bloom");
    RenderTextureDescription description{.width = width, .height = height, .format = format};
    cmd->TakeTemporary(bloomIds.bloomMipDown[0], description);
    cmd->Blit(RenderTarget::Instance().GetActiveColorRT(), TargetId::Named(bloomIds.bloomMipDown[0]), material, Prefilter);
    // Each level halves the size and blurs in two passes. The `bloomMipUp` texture holds the
    // result between them and is overwritten on the way up.
    for (int i = 1; i < levels; ++i) {
        description.width = std::max(description.width / 2, 1);
        description.height = std::max(description.height / 2, 1);
        const TargetId down = TargetId::Named(bloomIds.bloomMipDown[i]), between = TargetId::Named(bloomIds.bloomMipUp[i]);
        cmd->TakeTemporary(bloomIds.bloomMipDown[i], description);
        cmd->TakeTemporary(bloomIds.bloomMipUp[i], description);
        cmd->Blit(TargetId::Named(bloomIds.bloomMipDown[i - 1]), between, material, BlurAcross);
        cmd->Blit(between, down, material, BlurDown);
    }
    // Joins each level with the result from below. With 4 levels, level 2 takes `bloomMipDown[3]`,
    // level 1 takes `bloomMipUp[2]`, and level 0 takes `bloomMipUp[1]` and writes to `postRT`. The
    // lowest level must come from `bloomMipDown`, as its `bloomMipUp` is blurred in one direction
    // only.
    for (int i = levels - 2; i >= 0; --i) {
        cmd->SetGlobalTexture(bloomIds.mainTexLowMip,
                              TargetId::Named(i == levels - 2 ? bloomIds.bloomMipDown[i + 1] : bloomIds.bloomMipUp[i + 1]));
        const TargetId target = i == 0 ? TargetId(postRT) : TargetId::Named(bloomIds.bloomMipUp[i]);
        RenderTarget::WrapperTarget(*cmd, target, RenderBufferAction::ColorOnlyStore());
        cmd->Blit(TargetId::Named(bloomIds.bloomMipDown[i]), target, material, Join);
    }
    // With a single level the loop above doesn't run, so the filtered picture itself becomes the
    // glow.
    if (levels == 1) cmd->Blit(TargetId::Named(bloomIds.bloomMipDown[0]), postRT);
    for (int i = 0; i < levels; ++i) {
        cmd->ReleaseTemporary(bloomIds.bloomMipDown[i]);
        // Level 0 never took a `bloomMipUp` texture, so there is none to give back.
        if (i > 0) cmd->ReleaseTemporary(bloomIds.bloomMipUp[i]);
    }
    pipelineContext.context->Execute(*cmd);
}

void BloomPost::CreateRT(int width, int height, TextureFormat format) {
    RenderTextures::EnsureSize(postRT, {.width = width, .height = height, .format = format}, "Bloom");
}

void BloomPost::ReleaseRT() { RenderTextures::Release(postRT); }

void BloomPost::ApplyToUber() {
    const Color tint = ToLinear(bloom->tint.Get());
    uberData.bloomIsActed = true;
    uberData.bloomParams = {bloom->intensity.Get(), tint.r, tint.g, tint.b};
    uberData.bloomTexture = postRT;
    uberData.bloomDirtTexture = bloom->dirtTexture.Get() ? bloom->dirtTexture.Get() : Texture::Black();
    uberData.bloomDirtIntensity = bloom->dirtIntensity.Get();

    // The dirt texture covers the whole screen and keeps its proportions; its overhanging edges are cut off.
    const Texture& dirt = *uberData.bloomDirtTexture;
    const float dirtAspect = static_cast<float>(dirt.GetWidth()) / static_cast<float>(std::max(dirt.GetHeight(), 1));
    const float aspect = static_cast<float>(Cameras::s_cameraWidth) / static_cast<float>(std::max(Cameras::s_cameraHeight, 1));
    // A square dirt texture on a 16:9 screen gives a scale of 1 across and 0.5625 down. The offset
    // of (1 - 0.5625) / 2 = 0.21875 then centres the visible strip.
    const Vector2 scale(std::min(aspect / dirtAspect, 1.0f), std::min(dirtAspect / aspect, 1.0f));
    uberData.bloomDirtScaleOffset = {scale.x, scale.y, (1 - scale.x) / 2, (1 - scale.y) / 2};
}

}    // namespace client
