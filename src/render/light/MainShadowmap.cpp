/*
 * Draws the shadow casters once per cascade into tiles of one texture and hands that texture to
 * the shaders. Execute first lets CalcShadowIsOpening decide whether there are shadows; that call
 * also computes the sizes and tiles which RenderCSM and SetShadowValues use, so they depend on its
 * success. If it fails, ClearShadowState switches the keywords off and frees the texture.
 * isUseScreenShadow carries the chosen mode from Execute to ResolveScreenSpaceShadow, which runs
 * later for the same camera and darkens the finished picture.
 */
#include "render/light/MainShadowmap.h"

#include "core/host/SystemInfos.h"
#include "render/pipeline/CameraUtility.h"
#include "render/pipeline/PipelineContext.h"
#include "render/pipeline/PipelineNames.h"
#include "render/pipeline/RenderPipelineUtil.h"
#include "render/targets/RenderTarget.h"
#include "render/targets/RenderTextures.h"

namespace client {
namespace {

const PropertyId mainLightShadowmapTexture = "_MainLightShadowmapTexture", worldToShadow = "_MainLightWorldToShadow",
                 shadowParams = "_MainLightShadowParams", splitSphereRadii = "_CascadeShadowSplitSphereRadii",
                 shadowmapSize = "_MainLightShadowmapSize", shadowBias = "_ShadowBias", lightDirection = "_LightDirection",
                 screenShadowIntensity = "_ScreenShadowIntensity", screenShadowDepth = "_ScreenShadowDepth",
                 inverseViewProjection = "_InverseViewProjection";
const std::array<PropertyId, MainShadowmap::mostCascades> splitSpheres{
    "_CascadeShadowSplitSpheres0", "_CascadeShadowSplitSpheres1", "_CascadeShadowSplitSpheres2", "_CascadeShadowSplitSpheres3"};
const std::array<PropertyId, 4> shadowOffsets{"_MainLightShadowOffset0", "_MainLightShadowOffset1", "_MainLightShadowOffset2",
                                              "_MainLightShadowOffset3"};

// Empty texels around each tile, so that filtering does not read the shadows of the neighbouring tile.
constexpr int tileBorder = 4;

// The setting alone is not enough: without a shader for the pass, objects read the shadow texture
// while they are drawn.
bool IsOnScreen(const PipelineShadowSetting& setting) { return setting.useScreenShadow && setting.screenShadowShader; }
bool HasShadows(const PipelineContext& pipelineContext) {
    return pipelineContext.isMainCamera || pipelineContext.isEditModeCamera;
}

/// The largest size of square tiles so that `tileCount` of them fit into a square texture.
int GetLargestTileSize(int resolution, int tileCount) {
    // For 2048 and 4 tiles, one tile of 2048 is too few, while 1024 gives 2 * 2 = 4 and is
    // returned. Two or three tiles also end at 1024, and a single one keeps 2048. The resolution
    // must be above zero, because it is divided by the tile size.
    int tile = resolution;
    while ((resolution / tile) * (resolution / tile) < tileCount) tile /= 2;
    return tile;
}

/// Transforms clip space, -1 to 1, into a tile of the texture, whose coordinates are 0 to 1.
Matrix4 ClipToTile(Vector2 offset, Vector2 size) {
    // For a tile with offset 0.5 and size 0.5, the scale is 0.25 and the shift 0.75, so -1 lands
    // on 0.5 and 1 on 1. Depth is always mapped from -1 to 1 onto 0 to 1.
    const Vector3 scale(size / 2.0f, 0.5f);
    return Pose(Vector3(offset, 0) + scale, noRotation, scale);
}

}    // namespace

AttributeFlag MainShadowmap::GetAttributeFlag(const PipelineContext& pipelineContext) const {
    const PipelineShadowSetting& setting = pipelineContext.shadowSetting;
    // Only the screen pass has such needs: it copies the picture between intermediate colour
    // targets and finds world positions from the depth.
    if (!setting.isSupportShadow || !IsOnScreen(setting) || pipelineContext.isUIcamera) return AttributeFlag::None;
    return AttributeFlag::Intermediate | AttributeFlag::DepthMap;
}

void MainShadowmap::Execute(ProcessStep processStep, PipelineContext& pipelineContext) {
    if (processStep == ProcessStep::PipelineDispose) ReleaseShadowmap();
    // The light fields of the context are filled by ForwardLight in this same step, so it has to
    // run earlier. Cameras without shadows of their own leave the shadow state untouched.
    if (processStep != ProcessStep::CamerRender || !HasShadows(pipelineContext)) return;
    if (!CalcShadowIsOpening(pipelineContext)) return ClearShadowState(pipelineContext);

    // RenderCSM chooses its keywords by this value, so it is set before the drawing starts.
    isUseScreenShadow = IsOnScreen(pipelineContext.shadowSetting);
    RenderTextures::EnsureSize(
        shadowmap, {.width = shadowmapWidth, .height = shadowmapHeight, .format = TextureFormat::Shadow, .depthBits = 16},
        "ShadowMap");
    RenderTarget& target = RenderTarget::Instance();
    target.PushColorRt(pipelineContext, shadowmap, RenderBufferAction::ColorLoadStoreClearAll());
    RenderCSM(pipelineContext);
    target.Pop(pipelineContext);
    // RenderCSM leaves the light's matrices of the last cascade in place. Without this, the
    // camera's objects would be drawn from the light's point of view.
    const auto cmd = CommandBuffer::Take("Restore Camera");
    cmd->SetViewProjection(pipelineContext.camera->GetView(), pipelineContext.camera->GetProjection());
    pipelineContext.context->Execute(*cmd);
}

// ---- Where the shadows are drawn from ----------------------------------------------------------------------------

bool MainShadowmap::CalcShadowIsOpening(const PipelineContext& pipelineContext) {
    const PipelineShadowSetting& setting = pipelineContext.shadowSetting;
    if (!setting.isSupportShadow || pipelineContext.cameraRenderIndex > 0 || pipelineContext.mainLightIndex < 0) return false;
    const Light& light = *pipelineContext.visibleLights[pipelineContext.mainLightIndex].light;
    if (light.shadows == ShadowMode::Off) return false;

    // BuildDirectionalLightMatrix reads these three fields, so they are set before the call. Two
    // cascades lie side by side and need only half the height: 2048 x 1024 with tiles of 1024.
    cascadeCount = setting.GetCascadesCount();
    shadowmapWidth = setting.GetShadowmapResoulution();
    shadowmapHeight = cascadeCount == 2 ? shadowmapWidth / 2 : shadowmapWidth;
    return BuildDirectionalLightMatrix(pipelineContext, light.shadowNearPlane, GetLargestTileSize(shadowmapWidth, cascadeCount));
}

bool MainShadowmap::BuildDirectionalLightMatrix(const PipelineContext& pipelineContext, float nearPlane, int shadowResolution) {
    const PipelineShadowSetting& setting = pipelineContext.shadowSetting;
    // The settings hold percentages: 25 becomes 0.25.
    const std::array splits{setting.csSplit1 * 0.01f, setting.csSplit2 * 0.01f, setting.csSplit3 * 0.01f};
    for (int i = 0; i < cascadeCount; ++i) {
        const std::optional<ShadowView> view = pipelineContext.cullingResults.FindShadowView(
            pipelineContext.mainLightIndex, i, cascadeCount, splits, shadowResolution, nearPlane);
        // One missing view gives up the shadows of all cascades, as the caller then clears the
        // shadow state.
        if (!view) return false;    // nothing casts a shadow
        ShadowTileData& tile = tiles[i];
        // Tiles fill rows of two. At a resolution of 1024, cascade 1 starts at (1024, 0), cascade
        // 2 at (0, 1024) and cascade 3 at (1024, 1024).
        tile = {.view = *view,
                .offsetX = i % 2 * shadowResolution,
                .offsetY = i / 2 * shadowResolution,
                .resolution = shadowResolution};
        const Vector2 atlas(shadowmapWidth, shadowmapHeight);
        // Read the product from right to left: world to light view, then to clip space, then into
        // the tile. Dividing by the texture size turns texels into coordinates from 0 to 1.
        tile.shadowTransform = ClipToTile(Vector2(tile.offsetX, tile.offsetY) / atlas, Vector2(shadowResolution) / atlas) *
                               view->projection * view->view;
    }
    return true;
}

// ---- Drawing them ------------------------------------------------------------------------------------------------

void MainShadowmap::ReleaseShadowmap() { RenderTextures::Release(shadowmap); }

void MainShadowmap::RenderCSM(PipelineContext& pipelineContext) {
    const PipelineShadowSetting& setting = pipelineContext.shadowSetting;
    const VisibleLight& light = pipelineContext.visibleLights[pipelineContext.mainLightIndex];
    for (int i = 0; i < cascadeCount; ++i) {
        const ShadowTileData& tile = tiles[i];
        // The width of a texel in world units. The light's projection is 2 / projection[0][0]
        // wide, so a scale of 0.1 means 20 units, or about 0.02 per texel for a tile of 1024. The
        // bias grows with it, because coarser cascades have larger depth errors.
        const float texel = 2 / tile.view.projection[0][0] / static_cast<float>(tile.resolution);
        const auto cmd = CommandBuffer::Take("Draw Main Shadow Map");
        cmd->SetGlobalVector(shadowBias, {-setting.shadowDepthBias * texel, -setting.shadowNormalBias * texel, 0, 0});
        cmd->SetGlobalVector(lightDirection, {-Normalized(Vector3(light.localToWorld[2])), 0});
        const auto x = static_cast<float>(tile.offsetX), y = static_cast<float>(tile.offsetY),
                   side = static_cast<float>(tile.resolution);
        cmd->SetViewport({x, y, side, side});
        // The viewport still covers the whole tile, so shadowTransform stays valid. Only the
        // border is cut off: a tile of 1024 is drawn in its inner 1016 x 1016 texels.
        cmd->SetScissor({x + tileBorder, y + tileBorder, side - 2 * tileBorder, side - 2 * tileBorder});
        cmd->SetViewProjection(tile.view.view, tile.view.projection);
        // The viewport, bias and matrices have to be in force before DrawShadows, so every cascade
        // executes its own commands first.
        pipelineContext.context->Execute(*cmd);
        pipelineContext.context->DrawShadows(
            pipelineContext.cullingResults, tile.view,
            RenderPipelineUtil::CreateFilterRules(pipelineContext, {0, 5000}, {}, setting.renderingLayerMask));
    }
    const auto cmd = CommandBuffer::Take("Render Receive");
    // Otherwise the rectangle of the last tile would clip what is drawn next.
    cmd->DisableScissor();
    cmd->SetKeyword(ShaderKeywordNames::MainLightShadows, !isUseScreenShadow);
    // In screen mode this stays off while the opaque objects are drawn; ResolveScreenSpaceShadow
    // switches it on.
    cmd->SetKeyword(ShaderKeywordNames::MainLightShadowScreen, false);
    cmd->SetKeyword(ShaderKeywordNames::MainLightShadowCascades, cascadeCount > 1);
    SetShadowValues(pipelineContext, *cmd, *light.light);
    pipelineContext.context->Execute(*cmd);
}

void MainShadowmap::SetShadowValues(const PipelineContext& pipelineContext, CommandBuffer& cmd, const Light& light) const {
    // The last matrix is for points outside of all cascades. It maps them to the nearest depth, where there is no shadow.
    std::array<Matrix4, mostCascades + 1> matrices;
    matrices.fill(Matrix4(0.0f));
    for (int i = 0; i < cascadeCount; ++i) matrices[i] = tiles[i].shadowTransform;
    cmd.SetGlobalTexture(mainLightShadowmapTexture, shadowmap);
    cmd.SetGlobalMatrices(worldToShadow, matrices);
    cmd.SetGlobalVector(shadowParams, {light.shadowStrength, 0, 0, 0});
    if (cascadeCount > 1) {
        Vector4 squares;
        for (int i = 0; i < mostCascades; ++i) {
            const ShadowView& view = tiles[i].view;
            cmd.SetGlobalVector(splitSpheres[i], {view.center, view.radius});
            squares[i] = view.radius * view.radius;
        }
        cmd.SetGlobalVector(splitSphereRadii, squares);
    }

    // Both the settings and the light must ask for soft shadows. Otherwise the values for
    // filtering below are not sent.
    const bool isSoft = pipelineContext.shadowSetting.isSupportSoftShadow && light.shadows == ShadowMode::Soft;
    cmd.SetKeyword(ShaderKeywordNames::SoftShadows, isSoft);
    if (!isSoft) return;
    const auto width = static_cast<float>(shadowmapWidth), height = static_cast<float>(shadowmapHeight);
    // The four offsets are half a texel towards each corner: i = 0 gives (-0.5, -0.5), i = 1 (0.5,
    // -0.5) and i = 3 (0.5, 0.5), each divided by the texture size.
    if (SystemInfos::s_IsMobileDevice)
        for (int i = 0; i < 4; ++i)
            cmd.SetGlobalVector(shadowOffsets[i], {(i % 2 ? 0.5f : -0.5f) / width, (i / 2 ? 0.5f : -0.5f) / height, 0, 0});
    cmd.SetGlobalVector(shadowmapSize, {1 / width, 1 / height, width, height});
}

void MainShadowmap::ClearShadowState(PipelineContext& pipelineContext) {
    // Makes ResolveScreenSpaceShadow return at once, so it cannot darken the picture with a
    // texture that is released below.
    isUseScreenShadow = false;
    const auto cmd = CommandBuffer::Take("ClearShadowState");
    for (const Keyword keyword : {ShaderKeywordNames::MainLightShadows, ShaderKeywordNames::MainLightShadowCascades,
                                  ShaderKeywordNames::SoftShadows, ShaderKeywordNames::MainLightShadowScreen})
        cmd->SetKeyword(keyword, false);
    pipelineContext.context->Execute(*cmd);
    ReleaseShadowmap();
}

void MainShadowmap::ResolveScreenSpaceShadow(PipelineContext& pipelineContext) {
    if (!isUseScreenShadow || !HasShadows(pipelineContext)) return;
    RenderTarget& target = RenderTarget::Instance();
    // The current picture is the source of the blit, so it is noted before another colour target
    // takes its place. A pass cannot read the target it writes to.
    const TargetId scene = target.GetActiveColorRT();
    const Ref<RenderTexture> darkened = target.NextIntermediateColorRT(pipelineContext, RenderBufferAction::ColorOnlyStore());
    const auto cmd = CommandBuffer::Take("ResolveScreenSpaceShadow");
    // Stays on after this pass, until RenderCSM or ClearShadowState switches it off.
    cmd->SetKeyword(ShaderKeywordNames::MainLightShadowScreen, true);
    cmd->SetGlobalFloat(screenShadowIntensity, pipelineContext.shadowSetting.screenShadowIntensity);
    cmd->SetGlobalMatrix(inverseViewProjection, CameraUtility::GetGpuInvVpMatrix(*pipelineContext.camera, true));
    cmd->SetGlobalTexture(screenShadowDepth, target.GetIntermediateDepthRT());
    cmd->Blit(scene, darkened, pipelineContext.TryGetSharedMaterial(pipelineContext.shadowSetting.screenShadowShader));
    pipelineContext.context->Execute(*cmd);
    target.RevertRenderTarget(pipelineContext);
}

}    // namespace client
