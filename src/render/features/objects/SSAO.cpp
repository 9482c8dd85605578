#include "render/features/objects/SSAO.h"

#include "engine/graphics/shading/ShaderGlobals.h"
#include "engine/graphics/shading/ShaderVariants.h"
#include "engine/object/Describe.h"
#include "render/pipeline/PipelineContext.h"
#include "render/pipeline/PipelineNames.h"
#include "render/targets/RenderTextures.h"

namespace client {

void SSAO::Describe() {
    Description<SSAO>("SrpEngine.Feature.SSAO")
        .Base<BaseConfiguredRender>()
        .Stored("useSSAO", &SSAO::useSSAO)
        .Stored("intensity", &SSAO::intensity)
        .Stored("samleRadius", &SSAO::samleRadius)
        .Stored("sampleCount", &SSAO::sampleCount)
        .Stored("rtSize", &SSAO::rtSize)
        .Stored("color", &SSAO::color);
}

void SSAO::Execute(PassEvent, PipelineContext& pipelineContext) {
    const Ref<Material>& material = pipelineContext.resources->featureMaterials.ssao;
    const bool isOn = useSSAO && material && ShaderVariants::AreReady(*material);
    const auto cmd = CommandBuffer::Take("SSAO");
    if (isOn) Render(*cmd, pipelineContext, material);
    cmd->SetKeyword(ShaderKeywordNames::ScreenSpaceOcclusion, isOn);
    pipelineContext.context->Execute(*cmd);
    if (isOn) RenderTarget::Instance().RevertRenderTarget(pipelineContext);
}

void SSAO::Render(CommandBuffer& cmd, PipelineContext& pipelineContext, const Ref<Material>& material) const {
    material->properties.SetVector("_SSAOParams",
                                   {intensity, samleRadius, static_cast<float>(rtSize) / 100, static_cast<float>(sampleCount)});
    const TargetId source = RenderTarget::Instance().GetActiveColorRT();
    const TargetId first = rtHandle1.Identifier(), second = rtHandle2.Identifier();
    const RenderTextureDescription description = RenderTextures::GetColorRtDescriptor(pipelineContext, rtSize, false);
    cmd.TakeTemporary(rtHandle1.id, description);
    cmd.Blit(source, first, material, 0);
    cmd.TakeTemporary(rtHandle2.id, description);
    cmd.Blit(first, second, material, 1);
    cmd.Blit(second, first, material, 2);
    cmd.TakeTemporary(rtHandle1.id, description);    // returns the same texture with its content
    cmd.Blit(first, second, material, 3);
    cmd.SetGlobalTexture("_ScreenSpaceOcclusionTexture", second);
    cmd.SetGlobalColor("_ScreenSpaceOcclusionColor", color);
}

// Otherwise the keyword would stay on after a switch to a pipeline without this feature.
void SSAO::Execute(ProcessStep processStep, PipelineContext&) {
    if (processStep == ProcessStep::PipelineDispose) ShaderGlobals::SetKeyword(ShaderKeywordNames::ScreenSpaceOcclusion, false);
}

void SSAO::OnDestroyed() {
    ShaderGlobals::SetKeyword(ShaderKeywordNames::ScreenSpaceOcclusion, false);
    BaseConfiguredRender::OnDestroyed();
}

}    // namespace client
