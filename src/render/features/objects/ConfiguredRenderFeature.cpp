/*
 * Runs the camera's picture through one pass of a material, either into a named temporary texture
 * or back into the picture. Execute first refreshes the cached texture handle and pass index if
 * the settings are dirty, then takes one of the two ways by renderType.
 */
#include "render/features/objects/ConfiguredRenderFeature.h"

#include "engine/graphics/shading/ShaderVariants.h"
#include "engine/object/Describe.h"
#include "render/pipeline/PipelineContext.h"
#include "render/targets/RenderTextures.h"

namespace client {

void ConfiguredRenderFeature::Describe() {
    DescribeEnum<RenderType>("ConfiguredRenderFeature.RenderType",
                             {{"GenerateRT", RenderType::GenerateRT}, {"ProcessIRT", RenderType::ProcessIRT}});
    Description<ConfiguredRenderFeature>("SrpEngine.Feature.ConfiguredRenderFeature")
        .Base<BaseConfiguredRender>()
        .Stored("renderType", &ConfiguredRenderFeature::renderType)
        .Stored("material", &ConfiguredRenderFeature::material)
        .Stored("passName", &ConfiguredRenderFeature::passName)
        .Stored("cmdName", &ConfiguredRenderFeature::cmdName)
        .Stored("renderTextureName", &ConfiguredRenderFeature::renderTextureName)
        .Stored("rtDimensionSize", &ConfiguredRenderFeature::rtDimensionSize)
        .Stored("colorRtForamt", &ConfiguredRenderFeature::colorRtForamt);
}

void ConfiguredRenderFeature::Execute(PassEvent, PipelineContext& pipelineContext) {
    // This must come before TryUpdateData, which looks up the pass in the material without a null
    // check. While the shader variants are not ready, the picture stays as it is.
    if (!material || !ShaderVariants::AreReady(*material)) return;
    TryUpdateData();
    if (renderType == RenderType::GenerateRT)
        RenderForGenerateRT(pipelineContext);
    else
        RenderTarget::Instance().Redraw(pipelineContext, cmdName, material, passIndex);
}

// Looks names up once and keeps the results, so a later change of material, passName or
// renderTextureName needs isDirty to be set again.
void ConfiguredRenderFeature::TryUpdateData() {
    if (!isDirty) return;
    rtHandle.Init(renderTextureName);
    passIndex = material->FindPass(passName);
    isDirty = false;
}

void ConfiguredRenderFeature::RenderForGenerateRT(PipelineContext& pipelineContext) {
    RenderTarget& target = RenderTarget::Instance();
    const auto cmd = CommandBuffer::Take(cmdName);
    cmd->TakeTemporary(rtHandle.id, RenderTextures::GetColorRtDescriptor(pipelineContext, rtDimensionSize, false));
    cmd->Blit(target.GetActiveColorRT(), rtHandle.Identifier(), material, passIndex);
    pipelineContext.context->Execute(*cmd);
    // The blit leaves the new texture bound, so the camera's target is bound again for the draws
    // that follow.
    target.RevertRenderTarget(pipelineContext);
}

}    // namespace client
