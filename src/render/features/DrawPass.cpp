/*
 * Draws one camera at the CamerRender step and chooses the path by the kind of camera: one opaque
 * draw for a UI scene, the full sequence of DrawScene for a world camera, and nothing but
 * DrawTransparent for a UI camera. Object draws go through Draw, which adds the camera's culling
 * mask and the layer override. The optional depth pass, the solid draws and the keyword for the
 * alpha test depend on each other, so their order in DrawScene matters.
 */
#include "render/features/DrawPass.h"

#include "render/features/Features.h"
#include "render/features/ISkybox.h"
#include "render/light/MainShadowmap.h"
#include "render/optimize/culling/Cullings.h"
#include "render/optimize/instancing/GPUInstances.h"
#include "render/pipeline/DepthMap.h"
#include "render/pipeline/PipelineNames.h"

namespace client {
namespace {

// Alpha-tested objects are drawn last, as they hide less and cost more.
constexpr RenderQueueRange wholeQueues{1000, 2449}, alphaTestQueues{2450, 2500};

}    // namespace

void DrawPass::Execute(ProcessStep processStep, PipelineContext& pipelineContext) {
    if (processStep != ProcessStep::CamerRender) return;
    // Registers this object as the final blit for each camera it draws, which makes
    // BlitToBackBuffer available to the render target.
    RenderTarget::Instance().SetFinalBlit(this);
    if (pipelineContext.isUISceneCamera) {
        // A UI scene skips the depth pass, sky, instances and depth copy, but still runs the
        // features of AfterRenderingOpaques.
        Draw(pipelineContext, {.queues = opaqueQueues,
                               .layers = anyLod,
                               .tags = forwardTags,
                               .overrideMaterial = RenderPipelineUtil::overrideOpaqueMaterial});
        Features::Instance().Execute(PassEvent::AfterRenderingOpaques, pipelineContext);
    } else if (!pipelineContext.isUIcamera) {
        DrawScene(pipelineContext);
    }
    DrawTransparent(pipelineContext);
}

// `draw` is taken by value, so the changes made here do not reach the caller. DrawSolids relies on
// this when it uses its own copy for a second draw.
void DrawPass::Draw(PipelineContext& pipelineContext, ObjectDraw draw) {
    draw.objects = pipelineContext.camera->cullingMask;
    // The override replaces the layers chosen by the caller and is not combined with them. Other
    // cameras keep the caller's layers.
    if (pipelineContext.isMainCamera && overrideLayerMask != RenderingLayerMask::None) draw.layers = overrideLayerMask;
    RenderPipelineUtil::DrawObjects(pipelineContext, draw);
}

void DrawPass::DrawScene(PipelineContext& pipelineContext) {
    const PipelineOptimizeSetting& optimize = *pipelineContext.optimize;
    const bool usesMidLod = optimize.useForwardMidLod, usesPreZ = optimize.preZSetting.usePreZ;
    if (usesPreZ) {
        // With onlyAlphaTest the depth pass covers just queues 2450 to 2500. DrawSolids must use
        // the same condition to decide where it can rely on that depth.
        const RenderQueueRange queues = optimize.preZSetting.onlyAlphaTest ? alphaTestQueues : opaqueQueues;
        Draw(pipelineContext, {.queues = queues,
                               .layers = usesMidLod ? RenderingLayerMask::Default : anyLod,
                               .tags = depthTags,
                               .hasObjectData = false});
        if (usesMidLod)
            Draw(pipelineContext,
                 {.queues = queues, .layers = RenderingLayerMask::DefaultMidLod, .tags = depthMidTags, .hasObjectData = false});
    }
    DrawSolids(pipelineContext, false);
    // The depth pass has already cut out the holes, so the alpha test can be skipped.
    if (usesPreZ) RenderPipelineUtil::SetKeyword(pipelineContext, "OffAlphaTest(On)", ShaderKeywordNames::OffAlphaTest, true);
    DrawSolids(pipelineContext, true);
    // Switched off again at once, because later draws are not covered by the depth pass and still
    // need their alpha test.
    if (usesPreZ) RenderPipelineUtil::SetKeyword(pipelineContext, "OffAlphaTest(Off)", ShaderKeywordNames::OffAlphaTest, false);
    DrawSkybox(pipelineContext);
    GPUInstances::Instance().Draw(pipelineContext);
    // Copied after the solids, sky and instances, so that the copy holds the depth they wrote, and
    // before the features that run at the end of this method.
    depthMap.CopyDepthMap(pipelineContext);
    mainShadowmap.ResolveScreenSpaceShadow(pipelineContext);
    Features::Instance().Execute(PassEvent::AfterRenderingOpaques, pipelineContext);
}

void DrawPass::DrawSolids(PipelineContext& pipelineContext, bool isAlphaTest) {
    const PipelineOptimizeSetting& optimize = *pipelineContext.optimize;
    // Where the depth was drawn in advance, only the nearest surface is shaded.
    const bool hasDepth = optimize.preZSetting.usePreZ && (isAlphaTest || !optimize.preZSetting.onlyAlphaTest);
    // The two calls split the queues without overlap: 2449 belongs to the first and 2450 to the
    // second. Example: with usePreZ and onlyAlphaTest, hasDepth is false for the first call and
    // true for the second.
    ObjectDraw draw{.queues = isAlphaTest ? alphaTestQueues : wholeQueues,
                    .layers = optimize.useForwardMidLod ? RenderingLayerMask::Default : anyLod,
                    .tags = forwardTags,
                    .overrideMaterial = RenderPipelineUtil::overrideOpaqueMaterial};
    // The depth is already in place, so it is compared and not written. A surface whose depth here
    // differs from that of the depth pass is not drawn.
    if (hasDepth) draw.state = {.depthWrite = false, .depthTest = CompareFunction::Equal};
    Draw(pipelineContext, draw);
    if (!optimize.useForwardMidLod) return;
    // The second draw reuses the queues and the depth state, and changes only the layers, tags and
    // material.
    draw.layers = RenderingLayerMask::DefaultMidLod;
    draw.tags = forwardMidTags;
    draw.overrideMaterial = nullptr;
    Draw(pipelineContext, draw);
}

void DrawPass::DrawSkybox(PipelineContext& pipelineContext) {
    ISkybox* const sky = Features::Instance().GetOVerrideSkybox();
    const bool clearsToSky = pipelineContext.camera->clearMode == CameraClear::Sky;
    // An override sky also appears in a main camera that does not clear to the sky. For other
    // cameras, clearMode must ask for a sky; without an override that is ready, the context draws
    // its own.
    if (sky && (clearsToSky || pipelineContext.isMainCamera))
        sky->Draw(pipelineContext);
    else if (clearsToSky)
        pipelineContext.context->DrawSky();
}

void DrawPass::DrawTransparent(PipelineContext& pipelineContext) {
    Features::Instance().Execute(PassEvent::BeforeRenderingTransparents, pipelineContext);
    Ref<Material> material = RenderPipelineUtil::overrideTransparentMaterial;
    // The general override wins. The overdraw material is used only when there is none, and only
    // for the main camera.
    if (!material && pipelineContext.isMainCamera) material = RenderPipelineUtil::overdrawMaterial;
    Draw(pipelineContext, {.queues = transparentQueues,
                           .layers = anyLod,
                           .tags = forwardTags,
                           .sorting = Sorting::Transparent,
                           .overrideMaterial = material});
    // Follows the transparent draw and comes before the Hi-Z step and the features of
    // AfterRenderingTransparents.
    depthMap.DrawTransparentDepth(pipelineContext);
    Cullings::Instance().TryGenerateHizMap(pipelineContext);
    Features::Instance().Execute(PassEvent::AfterRenderingTransparents, pipelineContext);
}

void DrawPass::BlitToBackBuffer(PipelineContext& pipelineContext, const TargetId& colorRT) {
    const auto cmd = CommandBuffer::Take("FinalBlit");
    RenderPipelineUtil::BlitToBackBuffer(
        pipelineContext, *cmd, colorRT,
        pipelineContext.TryGetSharedMaterial(pipelineContext.resources->builtinShaders.finalBlit));
}

AttributeFlag DrawPass::GetAttributeFlag(const PipelineContext& pipelineContext) const {
    const PipelineQualitySetting& quality = pipelineContext.quality;
    // The main camera needs an intermediate target if it is not at full size, or if its
    // transparent objects use a lower resolution than the rest. Example: Full with a lower
    // transparent resolution gives Intermediate. A UI camera depends on its own resolution alone,
    // and other cameras get None.
    const bool isScaled = pipelineContext.isMainCamera
                              ? quality.mainCameraTransparentResolution < quality.mainCameraResolution ||
                                    quality.mainCameraResolution != RtDimensionSize::Full
                              : pipelineContext.isUIcamera && quality.uiCameraResolution != RtDimensionSize::Full;
    return isScaled ? AttributeFlag::Intermediate : AttributeFlag::None;
}

}    // namespace client
