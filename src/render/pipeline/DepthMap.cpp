/*
 * Gives shaders the depth of the scene as a texture, either by drawing the opaque objects in a
 * depth pass or by copying the intermediate depth with a compute shader. `GetAttributeFlag` tells
 * what a camera needs, `CalcDepthDrawMode` chooses the way from the camera's flags, and `Execute`
 * and `CopyDepthMap` act on that choice, so it must be made before them. The copy's texture is
 * kept and reused while the camera size stays the same.
 */
#include "render/pipeline/DepthMap.h"

#include "core/host/SystemInfos.h"
#include "engine/graphics/shading/ShaderGlobals.h"
#include "render/pipeline/Cameras.h"
#include "render/pipeline/PipelineNames.h"
#include "render/pipeline/RenderPipelineUtil.h"
#include "render/targets/RenderTextures.h"

namespace client {
namespace {

const PropertyId cameraDepthTexture = "_CameraDepthTexture";

}    // namespace

// Only a copy needs the intermediate target, so the `PerDraw` option asks for nothing here. With
// `Auto` the camera itself must want the texture; a missing camera doesn't.
AttributeFlag DepthMap::GetAttributeFlag(const PipelineContext& pipelineContext) const {
    const DepthMapOption option = pipelineContext.depthMapOption;
    const bool isWanted = pipelineContext.camera && pipelineContext.camera->wantsDepthTexture;
    const bool isCopied =
        !pipelineContext.isUIcamera && (option == DepthMapOption::DelayBlit || (option == DepthMapOption::Auto && isWanted));
    return isCopied ? AttributeFlag::Intermediate | AttributeFlag::DepthMap : AttributeFlag::None;
}

void DepthMap::CalcDepthDrawMode(const PipelineContext& pipelineContext) {
    const AttributeFlag flags = pipelineContext.curCameraAtrributeFlag;
    switch (pipelineContext.depthMapOption) {
        case DepthMapOption::PerDraw:
            drawMode = DrawMode::PreDraw;
            break;
        case DepthMapOption::DelayBlit:
            drawMode = DrawMode::DelayBlit;
            break;
        case DepthMapOption::Auto:
            // The order matters: if both flags are set, the depth pass wins over the copy.
            drawMode = Has(flags, AttributeFlag::ExpensivePreDepthMap) ? DrawMode::PreDraw
                       : Has(flags, AttributeFlag::DepthMap)           ? DrawMode::DelayBlit
                                                                       : DrawMode::None;
    }
}

void DepthMap::Execute(ProcessStep processStep, PipelineContext& pipelineContext) {
    if (processStep == ProcessStep::PipelineDispose) ReleaseGPUDepthMap();
    // The depth of an earlier camera or frame must not hide anything in this picture.
    if (processStep == ProcessStep::CameraRenderBegin || processStep == ProcessStep::PipelineDispose)
        ShaderGlobals::Properties().SetTexture(cameraDepthTexture, nullptr);
    // The mode can be `PreDraw` for other cameras too, but only the main camera pays for the extra
    // pass.
    if (processStep == ProcessStep::CamerRender && drawMode == DrawMode::PreDraw && pipelineContext.isMainCamera)
        PreDrawDepthMap(pipelineContext);
}

void DepthMap::PreDrawDepthMap(PipelineContext& pipelineContext) {
    const auto cmd = CommandBuffer::Take("PerDrawDepthmap");
    cmd->TakeTemporary(cameraDepthTexture, RenderTextures::GetDepthRtDescriptor(pipelineContext, 16), TextureFilter::Point);
    // Executed at once, because the target pushed next refers to this texture only by its name.
    pipelineContext.context->Execute(*cmd);

    RenderTarget& target = RenderTarget::Instance();
    target.PushColorRt(pipelineContext, TargetId::Named(cameraDepthTexture), RenderBufferAction::ColorOnlyStoreClearAll());
    // Only the opaque queues are drawn, so transparent objects leave no depth here.
    pipelineContext.context->DrawRenderers(
        pipelineContext.cullingResults,
        RenderPipelineUtil::CreateDrawRules(pipelineContext, {&PassTags::DepthOnly, 1}, Sorting::Opaque),
        RenderPipelineUtil::CreateFilterRules(pipelineContext, opaqueQueues, {}, anyLod));
    // Pairs with the push above, so that later drawing doesn't go into the depth texture.
    target.Pop(pipelineContext);
}

// If any condition fails, nothing is copied or bound, and shaders keep the empty texture set when
// the camera began.
void DepthMap::CopyDepthMap(PipelineContext& pipelineContext) {
    const Ref<RenderTexture>& source = RenderTarget::Instance().GetIntermediateDepthRT();
    const Ref<Shader>& shader = pipelineContext.resources->builtinShaders.copyDepthCS;
    if (drawMode != DrawMode::DelayBlit || !source || !shader) return;
    if (!SystemInfos::IsSupportComputeShader() || !Has(pipelineContext.gpuDrivenFlag, GPUDrivenFlag::GenDepthMap)) return;
    // Must come before the texture is used below, since it may still be null or have the size of
    // another camera.
    TryCreateGPUDepthMap(pipelineContext);
    const int kernel = shader->FindPass("CopyDepth");
    const auto cmd = CommandBuffer::Take("CopyDetphMap(GPUDriven)");
    cmd->SetComputeTexture(shader, kernel, ComputeParamNames::DestTex, gpuDepthMap);
    cmd->SetComputeTexture(shader, kernel, ComputeParamNames::SourceTex, source);
    // These groups may not cover the whole texture; the shader loops until all of it is copied.
    cmd->Dispatch(shader, kernel, gpuDepthMap->GetWidth() / 32, gpuDepthMap->GetHeight() / 16, 1);
    // Bound after the dispatch in the same command buffer, so what is drawn later reads the
    // finished copy.
    cmd->SetGlobalTexture(cameraDepthTexture, gpuDepthMap);
    pipelineContext.context->Execute(*cmd);
}

// Compares with the size set by `Cameras::SetCurrentCamera`, so that must have run for this
// camera. A change of either side swaps the texture for a new one.
void DepthMap::TryCreateGPUDepthMap(const PipelineContext& pipelineContext) {
    if (gpuDepthMap && (gpuDepthMap->GetWidth() != Cameras::s_cameraWidth || gpuDepthMap->GetHeight() != Cameras::s_cameraHeight))
        ReleaseGPUDepthMap();
    if (gpuDepthMap) return;
    gpuDepthMap = RenderTexturePool::Take(RenderTextures::GetGPUDepthRtDescriptor(pipelineContext, RtDimensionSize::Full, 16));
    gpuDepthMap->name = cameraDepthTexture.GetName();
    gpuDepthMap->wrap = TextureWrap::Clamp;
    gpuDepthMap->filter = TextureFilter::Point;
    // The compute shader writes to the texture right after this, so it is created here, once its
    // settings are complete.
    gpuDepthMap->CreateNow();
}

// Clearing the reference keeps the texture from going back to the pool twice and makes the next
// copy take a new one. On disposal there may be no texture, so the pool must accept null.
void DepthMap::ReleaseGPUDepthMap() {
    RenderTexturePool::Return(gpuDepthMap);
    gpuDepthMap = nullptr;
}

// Refers to the name and not to a texture, so it holds for both the depth pass and the copy.
TargetId DepthMap::GetDepthmapIdentifier() { return TargetId::Named(cameraDepthTexture); }

}    // namespace client
