#include "render/features/screen/Grab.h"

#include "render/pipeline/PipelineContext.h"
#include "render/targets/RenderTextures.h"

namespace client {

void GrabPicture(PipelineContext& pipelineContext, std::string_view cmdName, TargetId destination, const NamedTarget& named,
                 RtDimensionSize size, ColorRtForamt format, const Ref<Material>& material) {
    const auto cmd = CommandBuffer::Take(cmdName);
    if (destination.kind != TargetId::Kind::None) {
        RenderTarget::WrapperTarget(*cmd, destination, RenderBufferAction::ColorOnlyStore());
    } else {
        RenderTextureDescription description = RenderTextures::GetColorRtDescriptor(pipelineContext, size, false);
        description.format = RenderTextures::GetRenderTextureFormat(format, false);
        cmd->TakeTemporary(named.id, description);
        destination = named.Identifier();
    }
    cmd->Blit(RenderTarget::Instance().GetActiveColorRT(), destination, material);
    pipelineContext.context->Execute(*cmd);
    RenderTarget::Instance().RevertRenderTarget(pipelineContext);
}

AttributeFlag FlagsForCopy(const TargetId& destination) {
    return destination.kind != TargetId::Kind::None ? AttributeFlag::Intermediate
                                                    : AttributeFlag::Intermediate | AttributeFlag::SingleInPassEvent;
}

void Grab::Execute(PassEvent, PipelineContext& pipelineContext) {
    GrabPicture(pipelineContext, "GrabFeature", overrideDestRt, rtHandle, rtDimensionSize, colorRtForamt);
}

AttributeFlag Grab::GetAttributeFlag(PipelineContext&) { return FlagsForCopy(overrideDestRt); }

}    // namespace client
