/*
 * Lays the collected effects over the picture in a single pass. `Execute` chooses the target:
 * another texture if something still draws on top, otherwise the final blit, for which this object
 * registers itself and offers `BlitToBackBuffer`. Both ways get their material from `SetupRender`,
 * which translates `uberData` into keywords and properties. As that material is shared, `Execute`
 * clears part of it afterwards.
 */
#include "render/post/UberPost.h"

#include "render/features/Features.h"
#include "render/pipeline/RenderPipelineUtil.h"

namespace client {
namespace {

struct UberConstantBuffer {
    PropertyId bloomParams = "_Bloom_Params", bloomTexture = "_Bloom_Texture", dirtTexture = "_LensDirt_Texture",
               dirtParams = "_LensDirt_Params", dirtIntensity = "_LensDirt_Intensity", lutParams = "_Lut_Params",
               distortionParams = "_Distortion_Params";
};
const UberConstantBuffer uberIds;

}    // namespace

void UberPost::Execute(ProcessStep processStep, PipelineContext& pipelineContext) {
    // With no active effect nothing is drawn here, and the final blit isn't registered either.
    if (processStep != ProcessStep::CamerRender || !uberData.IsActive()) return;
    // Whatever still draws over this picture needs it in a texture, with the effects.
    if (Has(pipelineContext.nextCamerasAttributeFlag, AttributeFlag::Intermediate) ||
        Features::Instance().HasFeatureAt(PassEvent::AfterRenderingPostProcessing, pipelineContext)) {
        BlitToNextImtermediate(pipelineContext);
    } else {
        // Registration must come first, so that the final blit can call back into
        // `BlitToBackBuffer` with the effects instead of making a plain copy.
        RenderTarget::Instance().SetFinalBlit(this);
        RenderTarget::Instance().TryFinalBlit(pipelineContext);
    }
    // Reset these: cameras without effects may draw with the same material.
    PropertySheet& properties = pipelineContext.TryGetSharedMaterial(pipelineContext.resources->postShaders.uber)->properties;
    properties.SetVector(uberIds.bloomParams, {});
    // This also drops the material's hold on the dirt texture.
    properties.SetTexture(uberIds.dirtTexture, nullptr);
}

Ref<Material> UberPost::SetupRender(PipelineContext& pipelineContext, CommandBuffer& cmd) {
    const Ref<Material> material = pipelineContext.TryGetSharedMaterial(pipelineContext.resources->postShaders.uber);
    // Keywords stay on the shared material, so each is set to on or off every time. Setting them
    // only when active would leave the last camera's effects switched on.
    material->SetKeyword("_BLOOM", uberData.bloomIsActed);
    // The two lookup keywords exclude each other: `isUserColorLut` picks one, and without an
    // active table both are off.
    material->SetKeyword("_COLOR_LUT", uberData.colorLutIsActed && !uberData.isUserColorLut);
    material->SetKeyword("_USER_COLOR_LUT", uberData.colorLutIsActed && uberData.isUserColorLut);
    const bool isWave = uberData.distortionIsActed && uberData.distortionMode == DistortionMode::Wave;
    material->SetKeyword("_DISTORTION_WAVE", isWave);
    if (uberData.bloomIsActed) {
        material->properties.SetVector(uberIds.bloomParams, uberData.bloomParams);
        material->properties.SetVector(uberIds.dirtParams, uberData.bloomDirtScaleOffset);
        material->properties.SetFloat(uberIds.dirtIntensity, uberData.bloomDirtIntensity);
        material->properties.SetTexture(uberIds.dirtTexture, uberData.bloomDirtTexture);
        // The glow is bound through the command buffer, so it takes effect when the buffer runs,
        // unlike the values written straight to the material above.
        cmd.SetGlobalTexture(uberIds.bloomTexture, uberData.bloomTexture);
    }
    // Values of inactive effects may be left over from before, so they are copied only when the
    // matching keyword is on.
    if (uberData.colorLutIsActed) material->properties.SetVector(uberIds.lutParams, uberData.lutParams);
    if (isWave) material->properties.SetVector(uberIds.distortionParams, uberData.distortionParams);
    return material;
}

void UberPost::BlitToNextImtermediate(PipelineContext& pipelineContext) {
    RenderTarget& target = RenderTarget::Instance();
    // Must be read before the next call, which moves on to another colour texture. Afterwards the
    // active one would no longer be the finished picture.
    const TargetId source = target.GetActiveColorRT();
    const Ref<RenderTexture> next = target.NextIntermediateColorRT(pipelineContext, RenderBufferAction::ColorOnlyStore());
    const auto cmd = CommandBuffer::Take("UberPost");
    const Ref<Material> material = SetupRender(pipelineContext, *cmd);
    cmd->SetGlobalTexture("_MainTex", source);
    cmd->Blit(source, next, material);
    pipelineContext.context->Execute(*cmd);
    target.RevertRenderTarget(pipelineContext);    // binds the depth buffer again for features
}

void UberPost::BlitToBackBuffer(PipelineContext& pipelineContext, const TargetId& colorRT) {
    const auto cmd = CommandBuffer::Take("UberPost");
    // The material is set up at the moment of the callback, so `uberData` must still hold this
    // camera's values by then.
    const Ref<Material> material = SetupRender(pipelineContext, *cmd);
    RenderPipelineUtil::BlitToBackBuffer(pipelineContext, *cmd, colorRT, material);
}

}    // namespace client
