/*
 * Draws casters from a projector's view into a single-channel texture and then the receivers with
 * the projector's material. `Execute` picks the step by the pass event: the early one culls and
 * draws the casters, the later one draws the receivers. The texture, the number of instances and
 * the instance that drew last are static, so instances can tell when another one has replaced the
 * content.
 */
#include "actors/shadows/JxShadowProject.h"

#include "assets/pools/materials/MaterialDatas.h"
#include "core/util/GameLayers.h"
#include "engine/base/ListPool.h"
#include "engine/graphics/shading/ShaderGlobals.h"
#include "render/targets/RenderTextures.h"

namespace client {
namespace {

const PropertyId shadowTexture = "_ProjectionShadowTexture";

}    // namespace

void JxShadowProject::SetProjector(const Ref<Projector>& newProjector, const Ref<Material>& newOverrideMaterial,
                                   RtDimensionSize newRtDimensionSize) {
    source = newProjector;
    overrideMaterial = newOverrideMaterial;
    rtDimensionSize = newRtDimensionSize;
    castShadowLayerMask = {1 << GameLayers::UI3D};
}

void JxShadowProject::Dispose() {
    // Otherwise a new instance at the same address would pass for the one that drew last.
    if (drawnLast == this) drawnLast = nullptr;
    if (--shadowRtRef > 0 || !shadowRt) return;
    RenderTextures::Release(shadowRt);
    ShaderGlobals::Properties().SetTexture(shadowTexture, nullptr);    // the pool reuses the texture for other things
}

void JxShadowProject::Execute(PassEvent evt, PipelineContext& pipelineContext) {
    Projection::SetProjector(source);    // again each frame, as the projector may have changed its size
    // The base's `projector` can be null while `source` is kept, so the next frame tries again.
    if (!projector) return;
    if (evt == PassEvent::BeforeEarlyDrawPass) {
        // Objects outside the camera's view may cast a shadow into it, so the projector does its own culling.
        CullingParameters parameters = GetCullingParameters(pipelineContext);
        // The caster layer is added after the complement, so it is culled for even if the
        // projector ignores it.
        if (isInUI) parameters.layers = {~projector->ignoredLayers.value | castShadowLayerMask.value};
        cullingResults.Find(parameters);
        RenderCasterShadow(pipelineContext);
    } else if (evt == (isInUI ? PassEvent::BeforeRenderingTransparents : PassEvent::AfterRenderingOpaques)) {
        // If A and B drew early in this order, the texture holds B's casters. A then draws its own
        // again, and B, finding that A was last, does the same. The culling results of the early
        // pass are still used.
        if (!isInUI && drawnLast != this) RenderCasterShadow(pipelineContext);
        RenderInCullingResults(pipelineContext, isInUI ? cullingResults : pipelineContext.cullingResults);
    }
}

/// The texture grows to the largest size requested, and never shrinks.
void JxShadowProject::TakeShadowRt(const PipelineContext& pipelineContext, RtDimensionSize size) {
    RenderTextureDescription wanted = RenderTextures::GetColorRtDescriptor(pipelineContext, size, false);
    wanted.format = TextureFormat::R8;
    if (shadowRt && shadowRt->GetWidth() >= wanted.width && shadowRt->GetHeight() >= wanted.height) return;
    RenderTextures::Release(shadowRt);
    shadowRt = RenderTextures::GetTemporary(wanted);
    shadowRt->name = shadowTexture.GetName();
    shadowRt->wrap = TextureWrap::Clamp;
    ShaderGlobals::Properties().SetTexture(shadowTexture, shadowRt);
}

void JxShadowProject::RenderCasterShadow(PipelineContext& pipelineContext) {
    TakeShadowRt(pipelineContext, rtDimensionSize);
    drawnLast = this;
    const Camera& camera = *pipelineContext.camera;
    const auto into = CommandBuffer::Take("ShadowProject");
    into->SetViewProjection(GetView(), GetFrustum());
    pipelineContext.context->Execute(*into);

    RenderTarget& target = RenderTarget::Instance();
    target.PushColorRt(pipelineContext, shadowRt, RenderBufferAction::ColorOnlyStoreClearColor(),
                       RenderBufferAction::DepthMemoryless());
    DrawSettings settings =
        RenderPipelineUtil::CreateDrawRules(pipelineContext, passTagList, isInUI ? Sorting::Transparent : Sorting::Opaque);
    settings.usesLightmaps = settings.usesLightIndices = false;
    settings.overrideMaterial = overrideMaterial;
    settings.isEveryFrame = !camera.target;
    // Casters in the UI are chosen by object layer and transparent queue, those in the world by
    // rendering layer in the queues 0 to 5000.
    pipelineContext.context->DrawRenderers(
        cullingResults, settings,
        isInUI ? RenderPipelineUtil::CreateFilterRules(pipelineContext, transparentQueues, castShadowLayerMask, anyLod)
               : RenderPipelineUtil::CreateFilterRules(pipelineContext, {0, 5000}, {}, RenderingLayerMask::ShadowCaster));
    target.Pop(pipelineContext);

    // Later draws for this camera would otherwise still use the projector's view.
    const auto back = CommandBuffer::Take("ShadowProject");
    back->SetViewProjection(camera.GetView(), camera.GetProjection());
    pipelineContext.context->Execute(*back);
}

void JxShadowProject::RenderInCullingResults(PipelineContext& pipelineContext, const CullingResults& results) {
    // The casters are drawn even without this material, but then no receiver shows them.
    if (!projector->material) return;
    const Matrix4 toPicture = GetFrustum() * GetView();
    DrawReceivers(pipelineContext, results, toPicture, {}, RenderingLayerMask::ShadowReceive);
    if (!isInUI) return;
    // If a UI mask clips the receiver, it is drawn with a clone of the material.
    auto clones = ListPool<Ref<Material>>::Get();
    MaterialDatas::TryGetClonedMaterials(projector->material, clones);
    for (const Ref<Material>& clone : clones) clone->properties.SetMatrix("_ProjectionMatrix", toPicture);
}

}    // namespace client
