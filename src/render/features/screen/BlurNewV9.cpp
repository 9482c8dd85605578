#include "render/features/screen/BlurNewV9.h"

#include <algorithm>

#include "render/features/screen/BlurSteps.h"
#include "render/targets/RenderTextures.h"

namespace client {

BlurNewV9::BlurNewV9(const std::string& tag) : cmdName(tag + "BlurNewFeature") {
    for (std::size_t i = 0; i < m_Pyramid.size(); ++i)
        m_Pyramid[i] = {Format("{0}_BlurMipV{1}", tag, i), Format("{0}_BlurMipH{1}", tag, i)};
}

void BlurNewV9::SetValueAll(float radius, int iteration) {
    gaussianMaxRadius = radius;
    count = std::clamp(iteration, 0, static_cast<int>(m_Pyramid.size()));
}

void BlurNewV9::SetOverrideDestRt(const TargetId& destRt, RtDimensionSize newRtSize) {
    overrideDestRt = destRt;
    overrideRtSize = newRtSize;
}

void BlurNewV9::Execute(PassEvent, PipelineContext& pipelineContext) {
    if (overrideDestRt.kind == TargetId::Kind::None) return;
    const auto cmd = CommandBuffer::Take(cmdName);
    const RenderTextures::Size size = RenderTextures::GetRenderTextureSize(overrideRtSize);
    RenderTextureDescription description{.width = std::max(size.width, 1),
                                         .height = std::max(size.height, 1),
                                         .format = RenderTextures::GetRenderTextureFormat(ColorRtForamt::RGB565, false)};
    const BlurSteps blur(pipelineContext, gaussianMaxRadius, description.width, description.height);
    TargetId source = RenderTarget::Instance().GetActiveColorRT();
    const auto blurInto = [&](const Level& level) {
        const TargetId blurred = TargetId::Named(level.hor);
        blur.Record(*cmd, source, TargetId::Named(level.ver), blurred);
        source = blurred;
    };
    for (int i = 0; i < count; ++i) {
        cmd->TakeTemporary(m_Pyramid[i].ver, description);
        cmd->TakeTemporary(m_Pyramid[i].hor, description);
        blurInto(m_Pyramid[i]);
        description.width = std::max(description.width / 2, 1);
        description.height = std::max(description.height / 2, 1);
    }
    for (int i = count - 2; i >= 0; --i) blurInto(m_Pyramid[i]);
    cmd->Blit(source, overrideDestRt, pipelineContext.TryGetSharedMaterial(pipelineContext.resources->builtinShaders.blit));
    for (int i = 0; i < count; ++i) {
        cmd->ReleaseTemporary(m_Pyramid[i].ver);
        cmd->ReleaseTemporary(m_Pyramid[i].hor);
    }
    pipelineContext.context->Execute(*cmd);
    RenderTarget::Instance().RevertRenderTarget(pipelineContext);
}

AttributeFlag BlurNewV9::GetAttributeFlag(PipelineContext&) {
    const AttributeFlag flags = AttributeFlag::Intermediate | AttributeFlag::SingleInPassEvent;
    return isUseOverrideIntermediate ? flags | AttributeFlag::OverrideIntermediate : flags;
}

}    // namespace client
