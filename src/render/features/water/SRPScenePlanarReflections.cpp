#include "render/features/water/SRPScenePlanarReflections.h"

#include <algorithm>

#include "assets/pools/materials/MaterialMgr.h"
#include "engine/base/Clock.h"
#include "engine/graphics/shading/ShaderGlobals.h"
#include "engine/graphics/shading/ShaderVariants.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"
#include "render/features/Features.h"
#include "render/features/ISkybox.h"
#include "render/features/water/ReflectionUtility.h"
#include "render/features/water/SRPSceneReflectionSetting.h"
#include "render/pipeline/PipelineContext.h"
#include "render/pipeline/PipelineNames.h"
#include "render/pipeline/RenderPipelineUtil.h"
#include "render/targets/RenderTarget.h"
#include "render/targets/RenderTextures.h"

namespace client {
namespace {

const PropertyId waterReflectionId = "_WaterRefelctionTexture", skyReflectionId = "_SkyReflectionTexture",
                 grabId = "_GrabTexture";
const Keyword enableDepth = "ENABLE_DEPTH";

SRPSceneReflectionSetting* SettingOf(const PipelineContext& pipelineContext) {
    const Ref<SrpFeaturesProfile>& profile = pipelineContext.srpFeaturesSettings;
    return profile ? profile->GetCom<SRPSceneReflectionSetting>() : nullptr;
}

RenderTextureDescription DescribeTexture(const PipelineContext& pipelineContext, RtDimensionSize size, int depthBits) {
    RenderTextureDescription description = RenderTextures::GetColorRtDescriptor(pipelineContext, size, false);
    description.format = RenderTextures::GetRenderTextureFormat(ColorRtForamt::RGB565, false);
    description.depthBits = depthBits;
    return description.Rounded();
}

/// The renderer of a surface that is visible and has a material, or null.
Ref<MeshRenderer> RendererOf(const Ref<SceneObject>& planar) {
    const Ref<MeshRenderer> renderer = planar && planar->IsActive() ? planar->GetComponent<MeshRenderer>() : nullptr;
    return renderer && renderer->IsEnabled() && renderer->GetMaterial() ? renderer : nullptr;
}

/// If the renderer has got another material since its own was cloned, this releases the clones and keeps the new material.
void DropOldClones(const Ref<Renderer>& renderer) {
    const MaterialMgr::Materials* const clones = MaterialMgr::Instance().TryGetClonedMaterials(renderer);
    if (!renderer || !clones || *clones == renderer->materials) return;
    const MaterialMgr::Materials current = renderer->materials;
    MaterialMgr::Instance().ResumeSharedMaterials(renderer);
    renderer->materials = current;
}

}    // namespace

void SRPScenePlanarReflections::Describe() {
    Description<SRPScenePlanarReflections>("SrpEngine.Feature.SRPScenePlanarReflections")
        .Base<Component>()
        .Stored("planars", &SRPScenePlanarReflections::planars)
        .Stored("isRealtimeSkyReflection", &SRPScenePlanarReflections::isRealtimeSkyReflection);
}

void SRPScenePlanarReflections::OnEnabled() {
    hadSkyReflectonTexture = false;
    isDirty = true;
    instances.push_back(this);
    for (const PassEvent passEvent : {PassEvent::BeforeEarlyDrawPass, PassEvent::AfterRenderingOpaques})
        Features::Instance().AddFeature(this, CameraTagFlag::MainCamera, passEvent, true);
}

void SRPScenePlanarReflections::OnDisabled() {
    Features::Instance().RemoveFeature(this);
    std::erase(instances, this);
    Dispose();
}

/// Quality levels without reflections stop calling `Execute`. Then free the textures and materials of the previous level.
void SRPScenePlanarReflections::OnFrame() {
    if (isDirty || Clock::FrameCount() - lastFrame <= 1) return;
    Dispose();
    isDirty = true;
}

void SRPScenePlanarReflections::Initialize(PipelineContext&) {
    cullings.RemoveAllPlanars();
    renderList.clear();
    for (const Ref<SceneObject>& planar : planars) {
        const Ref<MeshRenderer> renderer = RendererOf(planar);
        if (!renderer) continue;
        const Ref<Material> original = renderer->GetMaterial();
        DropOldClones(renderer);
        Ref<Material> material = MaterialMgr::Instance().GetClonedMaterial(renderer);
        if (!material) {    // the original is itself a clone
            MaterialMgr::Instance().ResumeSharedMaterials(renderer);
            material = original->Copy();
            renderer->materials.front() = material;
        }
        const bool usesDepth = original->IsKeywordEnabled(enableDepth);
        isMaterialEnaleDepthOn |= usesDepth;
        renderList.push_back({&planar->GetTransform(), renderer, original, material,
                              Format("_ReflectionTexture{0}", renderList.size()), nullptr, usesDepth});
        cullings.AddPlanar(renderList.back().transform, up, 0.07f);
    }
}

/// Whether there is a surface that does not show its reflection: it has appeared, or got another material, since `Initialize`.
bool SRPScenePlanarReflections::HasNewSurface() const {
    return std::any_of(planars.begin(), planars.end(), [this](const Ref<SceneObject>& planar) {
        const Ref<MeshRenderer> renderer = RendererOf(planar);
        return renderer && std::none_of(renderList.begin(), renderList.end(), [&](const PlanarRenderItem& item) {
                   return item.renderer == renderer && item.material == renderer->GetMaterial();
               });
    });
}

void SRPScenePlanarReflections::PlanarRenderItem::Show(bool isShowing) {
    if (!material) return;
    material->SetKeyword(enableDepth, isShowing && usesDepth);
    if (isShowing && reflectionTexture)
        material->properties.SetTexture(waterReflectionId, reflectionTexture);
    else
        material->properties.Remove(waterReflectionId);
}

bool SRPScenePlanarReflections::ShowReflections(bool isShowing) {
    static bool isShowingNow = false;
    for (SRPScenePlanarReflections* instance : instances)
        for (PlanarRenderItem& item : instance->renderList) item.Show(isShowing);
    return std::exchange(isShowingNow, isShowing);
}

void SRPScenePlanarReflections::PlanarRenderItem::Dispose() {
    if (material) material->SetKeyword(enableDepth, usesDepth);    // a script may have kept it, and set it again later
    DropOldClones(renderer);
    MaterialMgr::Instance().ResumeSharedMaterials(renderer);
    if (renderer && renderer->GetMaterial() == material) renderer->materials.front() = orignalMaterial;
    material = nullptr;
    RenderTextures::Release(reflectionTexture);
}

void SRPScenePlanarReflections::Dispose() {
    cullings.RemoveAllPlanars();
    for (PlanarRenderItem& item : renderList) item.Dispose();
    renderList.clear();
    if (!skyReflectionRt) return;
    RenderTextures::Release(skyReflectionRt);
    ShaderGlobals::Properties().SetTexture(skyReflectionId, nullptr);    // the pool may lend the texture again for other pictures
}

AttributeFlag SRPScenePlanarReflections::GetAttributeFlag(PipelineContext& pipelineContext) {
    const SRPSceneReflectionSetting* const setting = SettingOf(pipelineContext);
    if (!setting || !setting->active) return AttributeFlag::None;
    AttributeFlag flags = AttributeFlag::None;
    if (setting->useDepthTex.Get() && isMaterialEnaleDepthOn) flags |= AttributeFlag::DepthMap;
    // The refraction copies the camera's picture, which must not be a part of the screen.
    if (setting->useRefractionTex.Get()) flags |= AttributeFlag::Intermediate;
    return flags;
}

void SRPScenePlanarReflections::Execute(ProcessStep processStep, PipelineContext& pipelineContext) {
    if (!pipelineContext.isMainCamera && !pipelineContext.isEditModeCamera) return;
    if (processStep == ProcessStep::CameraRenderBegin) BeginView(pipelineContext);
    if (processStep == ProcessStep::CamerRenderEnd) EndView(pipelineContext);
}

void SRPScenePlanarReflections::EndView(PipelineContext& pipelineContext) {
    ShowReflections(false);
    const auto cmd = CommandBuffer::Take("ReflectionEnd");
    for (const PropertyId id : {skyReflectionId, grabId}) cmd->SetGlobalTexture(id, TargetId());
    pipelineContext.context->Execute(*cmd);
}

void SRPScenePlanarReflections::BeginView(PipelineContext& pipelineContext) {
    SRPSceneReflectionSetting* const setting = SettingOf(pipelineContext);
    if (!setting || !setting->active) return;
    lastFrame = Clock::FrameCount();
    // A quality level that reflects only the sky must not keep the last images of a better level.
    const bool hasOldPictures =
        !setting->useReflectionTex.Get() && std::any_of(renderList.begin(), renderList.end(), [](const PlanarRenderItem& item) {
            return static_cast<bool>(item.reflectionTexture);
        });
    if (isDirty || setting->isDirty || hasOldPictures || HasNewSurface()) {
        isDirty = setting->isDirty = false;
        Dispose();
        Initialize(pipelineContext);
    }
    ShowReflections(true);
}

void SRPScenePlanarReflections::Execute(PassEvent passEvent, PipelineContext& pipelineContext) {
    const SRPSceneReflectionSetting* const setting = SettingOf(pipelineContext);
    if (!setting) return;
    if (passEvent == PassEvent::BeforeEarlyDrawPass) {
        cullings.TryCulling(pipelineContext);
        SkyReflectionPass(pipelineContext, *setting);
        if (!setting->useReflectionTex.Get()) return;
        for (PlanarRenderItem& item : renderList)
            if (item.material && cullings.IsEnableReflection(item.transform)) ReflectionPass(pipelineContext, *setting, item);
    }
    if (passEvent == PassEvent::AfterRenderingOpaques && setting->useRefractionTex.Get())
        RefractionPass(pipelineContext, *setting);
}

void SRPScenePlanarReflections::SkyReflectionPass(PipelineContext& pipelineContext, const SRPSceneReflectionSetting& setting) {
    const Ref<RenderTexture> known = skyReflectionRt;
    RenderTextures::EnsureSize(skyReflectionRt, DescribeTexture(pipelineContext, setting.skyReflectionRtSize.Get(), 0),
                               "_SkyReflectionTexture");
    const bool isNew = skyReflectionRt != known;
    const auto cmd = CommandBuffer::Take("SkyReflection");
    cmd->SetGlobalTexture(skyReflectionId, skyReflectionRt);    // every time, as another instance may have set its own texture
    pipelineContext.context->Execute(*cmd);
    if (!isNew && !isRealtimeSkyReflection && hadSkyReflectonTexture) return;

    RenderTarget& target = RenderTarget::Instance();
    RenderBufferAction action = RenderBufferAction::ColorOnlyStore();
    // Where there is no sky, the water reflects the background colour.
    if (isNew) action.AddClear(ClearFlags::Color, pipelineContext.camera->background);
    target.PushColorRt(pipelineContext, skyReflectionRt, action);
    if (ISkybox* const sky = Features::Instance().GetOVerrideSkybox())
        hadSkyReflectonTexture |= sky->Draw(pipelineContext);
    else if (pipelineContext.camera->clearMode == CameraClear::Sky)
        pipelineContext.context->DrawSky();
    target.Pop(pipelineContext);
}

void SRPScenePlanarReflections::ReflectionPass(PipelineContext& pipelineContext, const SRPSceneReflectionSetting& setting,
                                               PlanarRenderItem& item) {
    Camera& camera = *pipelineContext.camera;
    Matrix4 view, projection;
    ReflectionUtility::GetMatrixs(camera, up, item.transform->GetPosition(), 0, view, projection);
    // The reflection shows objects that the camera itself does not see.
    CullingParameters parameters = CullingParameters::Of(camera);
    parameters.planes = PlanesOf(projection * view);
    reflected.Find(parameters);

    const auto lookThrough = [&](const Matrix4& newView, const Matrix4& newProjection, bool isMirrored) {
        const auto cmd = CommandBuffer::Take("Reflection");
        cmd->SetViewProjection(newView, newProjection);
        cmd->SetInvertedWinding(isMirrored);
        pipelineContext.context->Execute(*cmd);
    };
    lookThrough(view, projection, true);
    RenderTextures::EnsureSize(item.reflectionTexture, DescribeTexture(pipelineContext, setting.reflectionRtSize.Get(), 16),
                               item.reflectionTextureName.c_str());
    RenderTarget& target = RenderTarget::Instance();
    target.PushColorRt(pipelineContext, item.reflectionTexture,
                       {RenderBufferType::Color, RenderBufferActionType::NoLoad_Store, ClearFlags::All, white},
                       RenderBufferAction::DepthMemoryless());
    for (const bool isOpaque : {true, false}) {
        DrawSettings settings = RenderPipelineUtil::CreateDrawRules(pipelineContext, {&PassTags::BaseOnly, 1},
                                                                    isOpaque ? Sorting::Opaque : Sorting::Transparent);
        settings.usesLightIndices = false;    // light indices are only valid for objects that the camera itself sees
        settings.isEveryFrame = true;
        pipelineContext.context->DrawRenderers(
            reflected, settings,
            RenderPipelineUtil::CreateFilterRules(pipelineContext, isOpaque ? opaqueQueues : transparentQueues, {},
                                                  RenderingLayerMask::Reflection));
    }
    target.Pop(pipelineContext);
    lookThrough(camera.GetView(), camera.GetProjection(), false);
    item.material->properties.SetTexture(waterReflectionId, item.reflectionTexture);
}

void SRPScenePlanarReflections::RefractionPass(PipelineContext& pipelineContext, const SRPSceneReflectionSetting& setting) {
    const Ref<Material> copy = pipelineContext.TryGetSharedMaterial(pipelineContext.resources->builtinShaders.blit);
    if (copy && !ShaderVariants::AreReady(*copy)) return;
    RenderTarget& target = RenderTarget::Instance();
    const auto cmd = CommandBuffer::Take("RefractionPass");
    cmd->TakeTemporary(grabId, DescribeTexture(pipelineContext, setting.refractionRtSize.Get(), 0));
    cmd->Blit(target.GetActiveColorRT(), TargetId::Named(grabId), copy);
    pipelineContext.context->Execute(*cmd);
    target.RevertRenderTarget(pipelineContext);
}

}    // namespace client
