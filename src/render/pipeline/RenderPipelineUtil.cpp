/*
 * Turns the state in the `PipelineContext` into culling parameters, draw settings and filters, and
 * copies finished pictures to their target. `GetCullingResults` has to run for a camera before
 * `DrawObjects` or `GetMainLightIndex`, since both read its results. The functions keep no state
 * of their own except the override materials that tools set.
 */
#include "render/pipeline/RenderPipelineUtil.h"

#include "engine/graphics/RenderSettings.h"
#include "render/pipeline/PipelineNames.h"
#include "render/targets/RenderTarget.h"

namespace client {

// Looks only at directional lights that survived culling. The sun wins at once, whatever its
// intensity. Otherwise the first of the brightest wins: intensities 0.8, 1.2 and 1.2 give index 1,
// because an equal value does not replace the best. A light of intensity 0 is never chosen this
// way.
int RenderPipelineUtil::GetMainLightIndex(const PipelineContext& pipelineContext) {
    int best = -1;
    float greatest = 0;
    const std::vector<VisibleLight>& lights = pipelineContext.cullingResults.lights;
    for (std::size_t i = 0; i < lights.size(); ++i) {
        if (lights[i].type != LightType::Directional) continue;
        if (RenderSettings::Current().sun == lights[i].light) return static_cast<int>(i);
        if (lights[i].light->intensity <= greatest) continue;
        greatest = lights[i].light->intensity;
        best = static_cast<int>(i);
    }
    return best;
}

DrawSettings RenderPipelineUtil::CreateDrawRules(const PipelineContext& pipelineContext, std::span<const PassTag> passTagList,
                                                 Sorting sortRules) {
    if (passTagList.empty()) {
        Log::Error("CreateDrawRules Error!");
        return {};
    }
    const PipelineOptimizeSetting::SortSettting& sorting = pipelineContext.optimize->sortSettting;
    // The asset can replace the two general orders, opaque and transparent. Any other order that a
    // caller asks for stays as it is.
    if (sorting.useSortOptimize) {
        if (sortRules == Sorting::Opaque)
            sortRules = static_cast<Sorting>(sorting.opaqueSortRules);
        else if (sortRules == Sorting::Transparent)
            sortRules = static_cast<Sorting>(sorting.transparentSortRules);
    }
    return {.tags = passTagList,
            .sorting = sortRules,
            .usesInstancing = pipelineContext.cameraTag != CameraTag::PreviewCamera,
            .usesLightIndices = pipelineContext.additionalLightCount > 0};
}

DrawFilter RenderPipelineUtil::CreateFilterRules(const PipelineContext& pipelineContext, RenderQueueRange range,
                                                 LayerMask layerMask, RenderingLayerMask renderingLayerMask) {
    using enum RenderingLayerMask;
    // Each level also draws objects that are limited to lower levels. The UI draws everything.
    const SRPQualityLevel level = pipelineContext.isUIcamera ? SRPQualityLevel::Perfect : pipelineContext.quality.qualityLevel;
    // `Perfect` is the smallest value of the enum. At `Good` the first test fails and the other
    // two pass, so objects limited to `Perfect` stay hidden while those of the other two limits
    // are drawn.
    RenderingLayerMask visible = None;
    if (level <= SRPQualityLevel::Perfect) visible |= DefaultLimitInPQ;
    if (level <= SRPQualityLevel::Good) visible |= DefaultLimitInGQ;
    if (level <= SRPQualityLevel::Normal) visible |= DefaultLimitInNQ;

    // A mask without `Default` selects special layers and is not widened. The shown layers below
    // include `visible` in either case.
    if (Has(renderingLayerMask, Default)) renderingLayerMask |= visible;
    // An invisible object has no reflection, no shadow and no projected picture on it either.
    return {.lowestQueue = range.lowest,
            .highestQueue = range.highest,
            .layers = layerMask,
            .renderingLayers = static_cast<std::uint32_t>(renderingLayerMask),
            .hiddenLayers = static_cast<std::uint32_t>(DefaultLimitInPQ | DefaultLimitInGQ | DefaultLimitInNQ),
            .shownLayers = static_cast<std::uint32_t>(visible | anyLod)};
}

// Starts from the common draw rules and then applies what this draw asks for, so the overrides
// have to follow `CreateDrawRules`.
void RenderPipelineUtil::DrawObjects(PipelineContext& pipelineContext, const ObjectDraw& draw) {
    DrawSettings settings = CreateDrawRules(pipelineContext, draw.tags, draw.sorting);
    settings.overrideMaterial = draw.overrideMaterial;
    settings.overridePass = draw.overridePass;
    settings.isEveryFrame = !pipelineContext.camera->target;    // a camera with a target of its own may be drawn only once
    // Has the last word over the light count: without object data, light indices stay off even if
    // the camera has additional lights.
    if (!draw.hasObjectData) settings.usesLightmaps = settings.usesLightIndices = false;
    pipelineContext.context->DrawRenderers(pipelineContext.cullingResults, settings,
                                           CreateFilterRules(pipelineContext, draw.queues, draw.objects, draw.layers),
                                           draw.state);
}

void RenderPipelineUtil::GetCullingResults(PipelineContext& pipelineContext, bool isSimpleCull, CullingResults& results) {
    CullingParameters parameters = CullingParameters::Of(*pipelineContext.camera);
    // Only the frame's first camera draws shadows, and finding the casters costs as much as culling.
    const bool needsCasters =
        !isSimpleCull && pipelineContext.shadowSetting.isSupportShadow && pipelineContext.cameraRenderIndex <= 0;
    // A distance of 0 stands for no shadow casters. The second camera of a frame, with index 1,
    // gets 0 even when shadows are supported.
    parameters.shadowDistance = needsCasters ? pipelineContext.shadowSetting.shadowDistance : 0;
    results.Find(parameters);
}

void RenderPipelineUtil::BlitToBackBuffer(PipelineContext& pipelineContext, CommandBuffer& cmd, const TargetId& colorRT,
                                          const Ref<Material>& material) {
    cmd.SetKeyword(ShaderKeywordNames::LinearToSRGBConversion, false);    // colours are gamma values everywhere
    // Binds the target first, because `BlitInDrawMesh` draws into whatever is bound. The old depth
    // is neither loaded nor stored, as only the colour matters here.
    RenderTarget::WrapperTarget(cmd, TargetId::CameraTarget(), RenderBufferAction::ColorOnlyStore(), TargetId::CameraTarget(),
                                RenderBufferAction::DepthNoLoadNoStore());
    BlitInDrawMesh(pipelineContext, cmd, colorRT, material);
}

void RenderPipelineUtil::BlitInDrawMesh(PipelineContext& pipelineContext, CommandBuffer& cmd, const TargetId& colorRT,
                                        const Ref<Material>& material) {
    const Camera& camera = *pipelineContext.camera;
    const Matrix4 identity(1.0f);
    // Limits the drawing to the picture area, which need not be the whole target.
    cmd.SetViewport(RenderTarget::Instance().GetPictureArea());
    if (material) {
        cmd.SetGlobalTexture("_MainTex", colorRT);
        // The quad already spans -1 to 1, so it needs no camera transform. The camera's matrices
        // are put back after the draw; without that, later draws would use the identity.
        cmd.SetViewProjection(identity, identity);
        cmd.DrawMesh(DrawingUtil::fullscreenMesh(), identity, material);
        cmd.SetViewProjection(camera.GetView(), camera.GetProjection());
    } else {
        cmd.Blit(colorRT, TargetId::Bound());
    }
    // Submits the caller's buffer, including whatever was recorded in it before this call.
    pipelineContext.context->Execute(cmd);
}

// Records the change in a buffer of its own and hands it to the context right away, so callers
// need no buffer.
void RenderPipelineUtil::SetKeyword(PipelineContext& pipelineContext, std::string_view cmdName, Keyword keyword, bool value) {
    const auto cmd = CommandBuffer::Take(cmdName);
    cmd->SetKeyword(keyword, value);
    pipelineContext.context->Execute(*cmd);
}

// Replaces both materials together: passing null for one clears it, even if only the other was
// meant to change. A null material appears in the log as an empty name.
void RenderPipelineUtil::SetOverrideMaterial(const Ref<Material>& opaqueMaterial, const Ref<Material>& transparentMaterial) {
    overrideOpaqueMaterial = opaqueMaterial;
    overrideTransparentMaterial = transparentMaterial;
    const auto nameOf = [](const Ref<Material>& material) { return material ? material->name : std::string(); };
    Log::Error("[RenderPipelineUtil]SetMainCameraOverrideMaterial: {0}, {1}", nameOf(opaqueMaterial),
               nameOf(transparentMaterial));
}

// Independent of the two materials above; null clears it.
void RenderPipelineUtil::SetOverdrawMaterial(const Ref<Material>& material) {
    overdrawMaterial = material;
    Log::Error("[RenderPipelineUtil]SetOverdrawMaterial: {0}", material ? material->name : std::string());
}

Ref<Mesh> DrawingUtil::fullscreenMesh() { return Mesh::FullScreen(); }

}    // namespace client
