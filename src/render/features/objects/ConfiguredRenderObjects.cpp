/*
 * Draws the objects of chosen layers a second time, opaque ones first, then optionally the sky,
 * then transparent ones. Execute refreshes the cached tags, pass indices and texture handle when
 * the settings are dirty, then either draws into the current target or wraps the same drawing in a
 * temporary texture. The three draw steps are virtual, so a subclass can replace one and keep the
 * order and the handling of targets.
 */
#include "render/features/objects/ConfiguredRenderObjects.h"

#include "engine/object/Describe.h"
#include "render/features/objects/RenderObjects.h"
#include "render/pipeline/PipelineNames.h"
#include "render/pipeline/RenderPipelineUtil.h"
#include "render/targets/RenderTextures.h"

namespace client {

void ConfiguredRenderObjects::Describe() {
    using Self = ConfiguredRenderObjects;
    Description<Self>("SrpEngine.Feature.ConfiguredRenderObjects")
        .Base<BaseConfiguredRender>()
        .Stored("layer", &Self::layer)
        .Stored("renderingLayerMask", &Self::renderingLayerMask)
        .Stored("isDrawkybox", &Self::isDrawkybox)
        .Stored("overrideOpaqueMaterial", &Self::overrideOpaqueMaterial)
        .Stored("overrideOpaquePassName", &Self::overrideOpaquePassName)
        .Stored("overrideTransparentMaterial", &Self::overrideTransparentMaterial)
        .Stored("overrideTransparentPassName", &Self::overrideTransparentPassName)
        .Stored("cmdName", &Self::cmdName)
        .Stored("isOffObjectData", &Self::isOffObjectData)
        .Stored("isRenderToRT", &Self::isRenderToRT)
        .Stored("renderTextureName", &Self::renderTextureName)
        .Stored("rtDimensionSize", &Self::rtDimensionSize)
        .Stored("colorRtForamt", &Self::colorRtForamt);
}

void ConfiguredRenderObjects::Execute(PassEvent, PipelineContext& pipelineContext) {
    TryUpdateData();
    if (isRenderToRT) return RenderToRT(pipelineContext);
    // Before the camera's target is bound, the shadow map may still be bound, and must not be drawn into.
    RenderTarget& target = RenderTarget::Instance();
    if (target.GetActiveColorRT().kind == TargetId::Kind::None) target.RevertRenderTarget(pipelineContext);
    Render(pipelineContext);
}

// Asks for the intermediate attribute in addition to the configured ones when drawing into a
// texture.
AttributeFlag ConfiguredRenderObjects::GetAttributeFlag(PipelineContext&) {
    return isRenderToRT ? attributeFlag | AttributeFlag::Intermediate : attributeFlag;
}

// Names are resolved here once. After a change of a pass name, an override material or the texture
// name, isDirty must be set again, or the old results stay in use.
void ConfiguredRenderObjects::TryUpdateData() {
    if (!isDirty) return;
    isDirty = false;
    const auto tagOf = [](const std::string& name) { return name.empty() ? PassTags::Forward : PassTag(name); };
    passTagList = {tagOf(overrideOpaquePassName)};
    // Both draws share this list. With "Forward" and "Outline" it holds both tags, so opaque
    // objects are matched against "Outline" too; with the two default names it holds a single
    // entry.
    if (overrideTransparentPassName != overrideOpaquePassName) passTagList.push_back(tagOf(overrideTransparentPassName));
    rtHandle.Init(renderTextureName);
    // The index belongs to the override material, so it is looked up only when there is one.
    // Without one it keeps its earlier value, at first 0.
    if (overrideOpaqueMaterial) opaquePassIndex = overrideOpaqueMaterial->FindPass(overrideOpaquePassName);
    if (overrideTransparentMaterial) transparentPassIndex = overrideTransparentMaterial->FindPass(overrideTransparentPassName);
}

void ConfiguredRenderObjects::RenderToRT(PipelineContext& pipelineContext) {
    RenderTextureDescription description = RenderTextures::GetColorRtDescriptor(pipelineContext, rtDimensionSize, false);
    // Replaces the camera's colour format with the configured one; the size still follows
    // rtDimensionSize.
    description.format = RenderTextures::GetRenderTextureFormat(colorRtForamt, false);
    // The texture needs depth of its own, so that nearer objects cover farther ones in it.
    description.depthBits = 16;
    const auto cmd = CommandBuffer::Take("Reflection");
    cmd->TakeTemporary(rtHandle.id, description);
    // The texture must exist before it can be bound as a target below, so this buffer is executed
    // first.
    pipelineContext.context->Execute(*cmd);

    RenderTarget& target = RenderTarget::Instance();
    target.PushColorRt(pipelineContext, rtHandle.Identifier(), RenderBufferAction::ColorOnlyStoreClearAll());
    Render(pipelineContext);
    // Matches the push above. Without it, later draws of the camera would land in the texture.
    target.Pop(pipelineContext);
}

// The sky comes after the opaque objects, so that depth can reject the pixels they cover, and
// before the transparent ones, which have to blend over it.
void ConfiguredRenderObjects::Render(PipelineContext& pipelineContext) {
    DrawOpaque(pipelineContext);
    if (isDrawkybox) DrawSkybox(pipelineContext);
    DrawTransparent(pipelineContext);
}

void ConfiguredRenderObjects::DrawSkybox(PipelineContext& pipelineContext) { RenderObjects::DrawAnySky(pipelineContext); }

// Objects keep their own materials when there is no override. The switch isOffObjectData is
// negative, so it is inverted here and in DrawTransparent.
void ConfiguredRenderObjects::DrawOpaque(PipelineContext& pipelineContext) {
    RenderPipelineUtil::DrawObjects(pipelineContext, {.queues = opaqueQueues,
                                                      .objects = layer,
                                                      .layers = renderingLayerMask,
                                                      .tags = passTagList,
                                                      .overrideMaterial = overrideOpaqueMaterial,
                                                      .overridePass = opaquePassIndex,
                                                      .hasObjectData = !isOffObjectData});
}

// Differs from DrawOpaque in its queues, its override and its sorting: blended surfaces depend on
// the order in which they are drawn, so they need the transparent sorting.
void ConfiguredRenderObjects::DrawTransparent(PipelineContext& pipelineContext) {
    RenderPipelineUtil::DrawObjects(pipelineContext, {.queues = transparentQueues,
                                                      .objects = layer,
                                                      .layers = renderingLayerMask,
                                                      .tags = passTagList,
                                                      .sorting = Sorting::Transparent,
                                                      .overrideMaterial = overrideTransparentMaterial,
                                                      .overridePass = transparentPassIndex,
                                                      .hasObjectData = !isOffObjectData});
}

}    // namespace client
