#include "actors/render/ActorRender.h"

#include <algorithm>

#include "actors/animation/ActorAnimController.h"
#include "actors/cutscene/CGController.h"
#include "actors/mounts/ActorAttachment.h"
#include "actors/render/WebGLActors.h"
#include "actors/render/effects/ActorGhost.h"
#include "actors/render/effects/ActorRenderBlinkEffect.h"
#include "actors/render/effects/ActorRenderDissolveEffect.h"
#include "actors/render/effects/ActorRenderFadeEffect.h"
#include "assets/pools/materials/MaterialDatas.h"
#include "core/host/SystemInfos.h"
#include "core/util/GameLayers.h"
#include "engine/object/Describe.h"
#include "render/optimize/OptimizeShaderKeywordAsset.h"
#include "render/optimize/RendererVisibles.h"
#include "render/optimize/Renderers.h"
#include "render/settings/PipelineTypes.h"

namespace client {
namespace {

using Reason = RendererVisibles::RenderingReason;

const PropertyId postEffectParamId = "_PostEffectParam";
constexpr int uiQuality = 3;

}    // namespace

int ActorRender::totalWaitPlaneTestCount = 0;

void ActorRender::Describe() {
    Description<RenderItem>("ActorRender.RenderItem")
        .Field("renderer", &RenderItem::renderer)
        .Field("highMaterial", &RenderItem::highMaterial)
        .Field("highMaterialId", &RenderItem::highMaterialId)
        .Field("uiMaterial", &RenderItem::uiMaterial)
        .Field("uiMaterialId", &RenderItem::uiMaterialId)
        .Field("notCastShadow", &RenderItem::notCastShadow);
    Description<ActorRender>("ActorRender")
        .Base<Component>()
        .OnePerObject()
        .Stored("renderList", &ActorRender::renderList)
        .Stored("materialAttach", &ActorRender::materialAttach)
        .Stored("meshAttach", &ActorRender::meshAttach)
        .Stored("allAttachEffects", &ActorRender::allAttachEffects)
        .Method("SetMaterialQuality", &ActorRender::SetMaterialQuality)
        .Method("SetRenderOverrideMaterial", &ActorRender::SetRenderOverrideMaterial)
        .Method("SetIsCastShadow", &ActorRender::SetIsCastShadow)
        .Method("SetIsDisableAllAttachEffects", &ActorRender::SetIsDisableAllAttachEffects)
        .Method("SetIsMultiColor", &ActorRender::SetIsMultiColor)
        .Method("SetPostEffect", &ActorRender::SetPostEffect)
        .Method("SetIsGray", &ActorRender::SetIsGray)
        .Method("SetIsHdTexture", &ActorRender::SetIsHdTexture)
        .Method("SetRenderQueue", &ActorRender::SetRenderQueue)
        .Method("SetIsMainRole", &ActorRender::SetIsMainRole)
        .Method("SetAnimatorIsAlwaysAnimate", &ActorRender::SetAnimatorIsAlwaysAnimate)
        .Method("SetIgnorePlaneTest", &ActorRender::SetIgnorePlaneTest)
        .Method("SetUseMeshLODLevel", &ActorRender::SetUseMeshLODLevel)
        .Method("SetUseMaterialLODLevel", &ActorRender::SetUseMaterialLODLevel)
        .Method("SetIsUseLODCulling", &ActorRender::SetIsUseLODCulling)
        .Method("SetRenderingValue", &ActorRender::SetRenderingValue)
        .Method("GetMaterialsByQuality", &ActorRender::GetMaterialsByQuality)
        .Method("GetRenderList", &ActorRender::GetRenderList)
        .Method("SetRenderList", &ActorRender::SetRenderList)
        .Method("GetRenderers", &ActorRender::GetRenderers)
        .Method("GetSkinnedMeshRenderers", &ActorRender::GetSkinnedMeshRenderers)
        .Method("PreActiveAnimationClip", &ActorRender::PreActiveAnimationClip)
        .Method("PlayDissolveEffect", &ActorRender::PlayDissolveEffect)
        .Method("PlayFadeEffect", &ActorRender::PlayFadeEffect)
        .Method("PlayBlinkEffect", &ActorRender::PlayBlinkEffect)
        .Method("StopAllRenderEffects", &ActorRender::StopAllRenderEffects)
        .Method("TryCreateGhost", &ActorRender::TryCreateGhost)
        .Method("ClearGhost", &ActorRender::ClearGhost)
        .Method("Clear", &ActorRender::Clear)
        .Method("DebugLog", &ActorRender::DebugLog)
        // Scripts still call these, but they no longer have an effect.
        .Method("SetUseLOD", [](ActorRender&, bool) {})
        .Method("SetForceRendererOff", [](ActorRender&, bool) {})
        .Method("SetDyeingColor", [](ActorRender&, bool, Color, const std::string&) {});
}

ActorRender::ActorRender() = default;
ActorRender::~ActorRender() = default;

// ---- Start and end -----------------------------------------------------------------------------------------------

void ActorRender::OnCreated() {
    hasMaterials = SystemInfos::s_isAssetBundle;
    if (hasMaterials) AcquireItems();
    WebGLActors::AddActor(*this);
    // Below a hidden object this is called late, and scripts have already made their choices.
    if (hasMaterials && materialQuality >= 0) UpdateSharedMaterial();
    WebGLActors::SetIsUseLODCulling(*this, isUseLodCulling, lodLevelBias);
}

void ActorRender::AcquireItems() {
    for (RenderItem& item : renderList) {
        item.highMaterial = MaterialDatas::GetSharedMaterial(item.highMaterialId);
        item.uiMaterial = MaterialDatas::GetSharedMaterial(item.uiMaterialId);
        Renderers::Add(item.renderer.Get(), Renderers::RendererTag::Actor);
    }
}

/// Renderers that are also in the new list stay registered.
void ActorRender::ReleaseItems(const std::vector<RenderItem>& items) const {
    for (const RenderItem& item : items) {
        // Clones are released before the shared materials that they were made from.
        MaterialMgr::Instance().ResumeSharedMaterials(item.renderer);
        MaterialDatas::ReleaseSharedMaterial(item.highMaterialId);
        MaterialDatas::ReleaseSharedMaterial(item.uiMaterialId);
        const auto isSame = [&](const RenderItem& other) { return other.renderer == item.renderer; };
        if (std::any_of(renderList.begin(), renderList.end(), isSame)) continue;
        RendererVisibles::UnRegister(item.renderer.Get());
        Renderers::Remove(item.renderer.Get());
    }
}

void ActorRender::SetRenderList(const std::vector<RenderItem>& list) {
    const std::vector<RenderItem> before = std::exchange(renderList, list);
    if (!hasMaterials) return;
    AcquireItems();    // first, so that materials in both lists are not unloaded
    ReleaseItems(before);
    isNeedCalcMeshRenderering = true;
    if (materialQuality >= 0) UpdateSharedMaterial();
}

void ActorRender::OnEnabled() {
    if (SystemInfos::s_isAssetBundle) {
        if (ignorePlaneTest)
            isPassPlaneTest = true;
        else
            TestVisibility();
        isNeedCalcMatRenderering = isNeedCalcMeshRenderering = true;
        if (isPassPlaneTest) {
            OnPassPlaneTest();
        } else {
            planeTest.SetWaiting(true);
            if (materialAttach) SetRenderingValue(true, static_cast<int>(Reason::Material));
            if (meshAttach) SetRenderingValue(true, static_cast<int>(Reason::Mesh));
        }
    }
    WebGLActors::OnEnable(*this);
}

void ActorRender::OnDisabled() {
    WebGLActors::OnDisable(*this);
    planeTest.SetWaiting(false);
    isPassPlaneTest = false;
    materialEnabledMap.clear();
    if (!SystemInfos::s_isAssetBundle) return;    // only asset bundles start them again
    for (const Ref<SceneObjectAttach>& effect : allAttachEffects)
        if (effect) effect->isAutoEnable = false;
}

void ActorRender::OnDestroyed() {
    WebGLActors::OnDestroy(*this);
    ClearGhost();
    if (std::exchange(hasMaterials, false)) ReleaseItems(std::exchange(renderList, {}));
}

void ActorRender::OnFrame() {
    // Comes before the effects, as they change clones of the renderers' current materials.
    if (materialQuality < 0) SetMaterialQuality(0);
    UpdateAllRenderEffects();
    // The callback at the end of an effect may have disabled the figure.
    if (!SystemInfos::s_isAssetBundle || !IsActiveAndEnabled()) return;
    if (isPassPlaneTest) return UpdateAttachVisible();
    if (!planeTest.IsDue()) return;
    TestVisibility();
    if (!isPassPlaneTest) return WebGLActors::OnUnseen(*this);
    planeTest.SetWaiting(false);
    OnPassPlaneTest();
}

void ActorRender::Clear() {
    if (materialQuality != 0) SetMaterialQuality(0);
    SetRenderOverrideMaterial(nullptr);
    SetIsCastShadow(false);
    SetIsDisableAllAttachEffects(false, -1);
    SetIsMultiColor(false, {1, 1, 1, 1});
    SetPostEffect(false, 0, Vector4(0, 0, 0, 0));
    SetIsGray(false);
    SetIsHdTexture(false);
    StopAllRenderEffects();
    SetRenderQueue(0);
    SetIsMainRole(false);
    SetIgnorePlaneTest(false);
    SetUseMaterialLODLevel(0);
    SetIsUseLODCulling(false, 0);
    knownReasons = 0;
    ClearGhost();
    if (ActorAnimController* controller = GetAnimController()) controller->Clear();
    if (auto* seat = owner.GetComponent<ActorAttachment>()) seat->RemoveMount();
    if (auto* animator = owner.GetComponent<Animator>()) animator->speed = 1;
    CGController::RemoveFromScenes(owner);
}

// ---- Visibility and loading --------------------------------------------------------------------------------------

/// Without a camera the last result stays.
void ActorRender::TestVisibility() {
    isPassPlaneTest = PlaneTest::IsSeen(GetTransform().GetPosition()).value_or(isPassPlaneTest);
}

void ActorRender::OnPassPlaneTest() {
    if (meshLodLevel >= 0) SetUseMeshLODLevel(meshLodLevel);
    EnableMaterials();
    UpdateAttachVisible();
    StartLoadAttachEffect();
}

void ActorRender::SetIgnorePlaneTest(bool isIgnored) {
    ignorePlaneTest = isIgnored;
    if (!isIgnored || isPassPlaneTest) return;
    isPassPlaneTest = true;
    if (IsActiveAndEnabled()) {
        planeTest.SetWaiting(false);
        if (meshLodLevel >= 0) SetUseMeshLODLevel(meshLodLevel);
        EnableMaterials();
    }
    StartLoadAttachEffect();
}

void ActorRender::StartLoadAttachEffect() {
    for (const Ref<SceneObjectAttach>& effect : allAttachEffects)
        if (effect) effect->StartLoad();
}

void ActorRender::UpdateAttachVisible() {
    if (isNeedCalcMatRenderering && materialAttach) {
        // Before a quality is chosen, the renderers still have the materials from the template.
        const bool isReady = materialQuality >= 0 && std::all_of(orignalMaterialSet.begin(), orignalMaterialSet.end(),
                                                                 [this](const Ref<Material>& material) {
                                                                     return materialAttach->IsMaterialCanRendering(material);
                                                                 });
        isNeedCalcMatRenderering = !isReady;
        SetRenderingValue(!isReady, static_cast<int>(Reason::Material));
    }
    if (isNeedCalcMeshRenderering && meshAttach) {
        isNeedCalcMeshRenderering = !meshAttach->IsCanRendering();
        SetRenderingValue(isNeedCalcMeshRenderering, static_cast<int>(Reason::Mesh));
    }
}

void ActorRender::SetRenderingValue(bool isOff, int reason) {
    if (reason < 0 || reason >= static_cast<int>(Reason::Max)) return;
    knownReasons |= 1u << reason;
    for (const RenderItem& item : renderList)
        RendererVisibles::SetForceRenderingOff(item.renderer.Get(), isOff, static_cast<Reason>(reason));
}

bool ActorRender::IsMatAndMeshReady() const {
    return std::none_of(renderList.begin(), renderList.end(), [](const RenderItem& item) {
        return item.renderer && (RendererVisibles::IsSetForceReneringOff(*item.renderer, Reason::Material) ||
                                 RendererVisibles::IsSetForceReneringOff(*item.renderer, Reason::Mesh));
    });
}

/// The level is stored now, and applied once the camera has seen the figure.
void ActorRender::SetUseMeshLODLevel(int level) {
    meshLodLevel = level;
    if (meshAttach && (isPassPlaneTest || !SystemInfos::s_isAssetBundle)) meshAttach->TryDynamicEnable(level);
}

void ActorRender::SetUseMaterialLODLevel(int level) {
    materialLodLevel = level;
    if (materialAttach) materialAttach->SetIsUseLod(level > 0);
}

void ActorRender::SetIsUseLODCulling(bool useCulling, int newLodLevelBias) {
    isUseLodCulling = useCulling;
    lodLevelBias = newLodLevelBias;
    WebGLActors::SetIsUseLODCulling(*this, useCulling, lodLevelBias);
}

// ---- Materials ---------------------------------------------------------------------------------------------------

const Ref<Material>& ActorRender::Choose(const RenderItem& item, int quality) {
    const bool isUi = quality == uiQuality ? static_cast<bool>(item.uiMaterial) : !item.highMaterial;
    return isUi ? item.uiMaterial : item.highMaterial;
}

void ActorRender::SetMaterialQuality(int newQuality) {
    if (newQuality < 0 || newQuality > uiQuality || newQuality == materialQuality) return;
    materialQuality = newQuality;
    UpdateSharedMaterial();
}

void ActorRender::SetRenderOverrideMaterial(const Ref<Material>& material) {
    if (overrideMaterial == material) return;
    overrideMaterial = material;
    UpdateSharedMaterial();
}

void ActorRender::UpdateSharedMaterial() {
    if (overrideMaterial)
        for (const RenderItem& item : renderList) MaterialMgr::Instance().SetSharedMaterial(item.renderer, overrideMaterial);
    else
        ChooseMaterials();
    ApplyEffects();
}

void ActorRender::ChooseMaterials() {
    const std::vector<Ref<Material>> before = std::exchange(orignalMaterialSet, {});
    for (const RenderItem& item : renderList) {
        if (!item.renderer) continue;
        item.renderer->SetEnabled(true);
        const Ref<Material>& chosen = Choose(item, materialQuality);
        if (!chosen) continue;
        if (!materialAttach) Log::Error("[ActoRenderer] UpdateSharedMaterial, 不存在materialAttach, {0}", owner.name);
        if (std::find(orignalMaterialSet.begin(), orignalMaterialSet.end(), chosen) == orignalMaterialSet.end())
            orignalMaterialSet.push_back(chosen);
        MaterialMgr::Instance().SetSharedMaterial(item.renderer, chosen);
    }
    isNeedCalcMatRenderering = true;
    // Enables the new materials before it disables the old ones, so that textures used by both stay loaded.
    if (isPassPlaneTest) EnableMaterials();
    for (const Ref<Material>& material : before) {
        if (std::find(orignalMaterialSet.begin(), orignalMaterialSet.end(), material) != orignalMaterialSet.end()) continue;
        if (materialAttach && std::erase(materialEnabledMap, material) > 0)
            materialAttach->DisableMaterial(material, MaterialAttach::Actor);
    }
}

void ActorRender::EnableMaterials() {
    if (!materialAttach) return;
    for (const Ref<Material>& material : orignalMaterialSet) {
        if (std::find(materialEnabledMap.begin(), materialEnabledMap.end(), material) != materialEnabledMap.end()) continue;
        materialEnabledMap.push_back(material);
        materialAttach->EnableMaterial(material, MaterialAttach::Actor, materialLodLevel > 0);
    }
}

void ActorRender::ResumeSharedMaterials() {
    for (const RenderItem& item : renderList) MaterialMgr::Instance().ResumeSharedMaterials(item.renderer);
    ApplyEffects();
}

void ActorRender::SetRenderQueue(int queue) {
    constexpr int firstTransparentQueue = 3000;
    renderQueue = queue < firstTransparentQueue ? 0 : queue;
    renderQueue > 0 ? ApplyRenderQueue() : ResumeSharedMaterials();
}

void ActorRender::ApplyRenderQueue() {
    for (const RenderItem& item : renderList)
        for (const Ref<Material>& material : MaterialMgr::Instance().GetClonedMaterials(item.renderer))
            if (material) material->SetRenderQueue(renderQueue);
}

std::vector<Ref<Material>> ActorRender::GetMaterialsByQuality(int quality) const {
    std::vector<Ref<Material>> materials;
    for (const RenderItem& item : renderList)
        if (item.renderer) materials.push_back(quality == uiQuality ? Choose(item, quality) : item.highMaterial);
    return materials;
}

// ---- Colours -----------------------------------------------------------------------------------------------------

void ActorRender::SetPostEffect(bool isEnable, int newPostEffectType, Vector4 param) {
    if (isEnable == postEffectIsEnable && newPostEffectType == postEffectType && IsSame(param, postEffectParam)) return;
    postEffectIsEnable = isEnable;
    postEffectType = newPostEffectType;
    postEffectParam = param;
    if (isEnable) return ApplyPostEffects();
    ForEachClonedMaterial([&](Material& material) { OptimizeShaderKeywordAsset::DisableKeyword(&material, postEffectType); });
}

/// New materials don't have the keywords and parameters of the old ones.
void ActorRender::ApplyEffects() {
    if (renderQueue > 0) ApplyRenderQueue();
    ApplyPostEffects();
    // Another post effect may have replaced these colours, or the keywords were not loaded yet when they were set.
    if (isGray) ApplyGray();
    if (isMultiColor) ApplyMultiColor();
    for (const auto& effect : rendEffects) effect->Apply();
}

void ActorRender::ApplyPostEffects() {
    if (!isHdTexture && !postEffectIsEnable) return;
    ForEachClonedMaterial([&](Material& material) {
        if (isHdTexture) OptimizeShaderKeywordAsset::EnableKeyword(&material, "HDTexture", true);
        if (!postEffectIsEnable) return;
        OptimizeShaderKeywordAsset::EnableKeyword(&material, postEffectType, true);
        material.properties.SetVector(postEffectParamId, postEffectParam);
    });
}

void ActorRender::SetIsGray(bool newIsGray) {
    if (std::exchange(isGray, newIsGray) != newIsGray) ApplyGray();
}

void ActorRender::ApplyGray() {
    if (const Ref<OptimizeShaderKeywordAsset>& keywords = OptimizeShaderKeywordAsset::Instance())
        SetPostEffect(isGray, keywords->GetKeywordMask("NormalGray"), Vector4(0, 0, 0, 0));
}

void ActorRender::SetIsMultiColor(bool newIsMultiColor, Color newMultiColor) {
    if (isMultiColor == newIsMultiColor && IsSame(multiColor.ToVector(), newMultiColor.ToVector())) return;
    isMultiColor = newIsMultiColor;
    multiColor = newMultiColor;
    ApplyMultiColor();
}

void ActorRender::ApplyMultiColor() {
    if (const Ref<OptimizeShaderKeywordAsset>& keywords = OptimizeShaderKeywordAsset::Instance())
        SetPostEffect(isMultiColor, keywords->GetKeywordMask("MultiColor"), multiColor.ToVector());
}

void ActorRender::SetIsHdTexture(bool isHd) {
    if (std::exchange(isHdTexture, isHd) == isHd) return;
    ForEachClonedMaterial([isHd](Material& material) {
        if (isHd)
            OptimizeShaderKeywordAsset::EnableKeyword(&material, "HDTexture", true);
        else
            OptimizeShaderKeywordAsset::DisableKeyword(&material, "HDTexture");
    });
}

void ActorRender::SetIsCastShadow(bool isCast) {
    constexpr auto casterBit = static_cast<std::uint32_t>(RenderingLayerMask::ShadowCaster);
    for (const RenderItem& item : renderList) {
        if (!item.renderer) continue;
        Renderer& renderer = *item.renderer;
        renderer.castsShadows = isCast;
        renderer.renderingLayers = isCast ? renderer.renderingLayers | casterBit : renderer.renderingLayers & ~casterBit;
        const int layer = isCast && !item.notCastShadow ? static_cast<int>(GameLayers::CastShadow) : GameLayers::Default;
        renderer.owner.SetLayer(materialQuality == uiQuality ? static_cast<int>(GameLayers::UI3D) : layer);
    }
}

// ---- Attached effects and animation ------------------------------------------------------------------------------

void ActorRender::SetIsDisableAllAttachEffects(bool isDisable, int newEffectQualityLevel) {
    if (isDisableAllAttachEffect == isDisable && effectQualityLevel == newEffectQualityLevel) return;
    isDisableAllAttachEffect = isDisable;
    effectQualityLevel = newEffectQualityLevel;
    for (const Ref<SceneObjectAttach>& effect : allAttachEffects)
        if (effect) effect->SetIsSceneOptimize(isDisable, effectQualityLevel);
}

/// The controller on the same object; null if there is none.
ActorAnimController* ActorRender::GetAnimController() {
    if (!m_actorAnimController) m_actorAnimController = owner.GetComponent<ActorAnimController>();
    return m_actorAnimController.Get();
}

void ActorRender::SetIsMainRole(bool newIsMainRole) {
    if (std::exchange(isMainRole, newIsMainRole) == newIsMainRole) return;
    if (ActorAnimController* controller = GetAnimController()) controller->SetIsMainRole(isMainRole);
}

void ActorRender::SetAnimatorIsAlwaysAnimate(bool isAlwaysAnimate) {
    if (ActorAnimController* controller = GetAnimController()) controller->SetAnimatorIsAlwaysAnimate(isAlwaysAnimate);
}

void ActorRender::PreActiveAnimationClip(const std::string& clipNames, bool isForceRenderingOff,
                                         const Callback<void()>& complete) {
    if (ActorAnimController* controller = GetAnimController())
        controller->PreActiveClip(clipNames, isForceRenderingOff, complete);
    else
        complete();
}

// ---- Effects -----------------------------------------------------------------------------------------------------

template <class Effect>
Effect& ActorRender::GetRenderEffect() {
    for (const auto& effect : rendEffects)
        if (effect->GetEffectType() == Effect::type) return static_cast<Effect&>(*effect);
    return static_cast<Effect&>(*rendEffects.emplace_back(std::make_unique<Effect>(*this)));
}

void ActorRender::PlayDissolveEffect(const Ref<Texture>& texture) {
    auto& effect = GetRenderEffect<ActorRenderDissolveEffect>();
    effect.SetTexture(texture);
    effect.PlayEffect();
}

void ActorRender::PlayFadeEffect(bool isFadeIn, float seconds, const Callback<void()>& complete) {
    GetRenderEffect<ActorRenderFadeEffect>().PlayEffect(isFadeIn, seconds, complete);
}

void ActorRender::PlayBlinkEffect() { GetRenderEffect<ActorRenderBlinkEffect>().PlayEffect(); }

// Loops by index, as a callback may play an effect of another type and so add it to the list.
void ActorRender::StopAllRenderEffects() {
    for (std::size_t i = 0; i < rendEffects.size(); ++i) rendEffects[i]->StopEffect();
}
void ActorRender::UpdateAllRenderEffects() {
    for (std::size_t i = 0; i < rendEffects.size(); ++i) rendEffects[i]->UpdateEffect();
}

bool ActorRender::TryCreateGhost() {
    if (!IsActiveAndEnabled() || !IsMatAndMeshReady()) return false;
    if (!ghostDic.empty()) Log::Warning("TryCreateGhost 尽可能不要多次调用! {0}", owner.name);
    bool isComplete = true;
    for (const RenderItem& item : renderList) {
        auto* skin = As<SkinnedMeshRenderer>(item.renderer.Get());
        if (!skin) continue;
        auto known = std::find_if(ghostDic.begin(), ghostDic.end(), [&](const Ghost& ghost) { return ghost.source == skin; });
        if (known == ghostDic.end()) known = ghostDic.insert(known, {skin, nullptr});
        if (!known->ghost) known->ghost = &ActorGhost::CreateActorGhost(*skin);
        known->ghost->owner.SetParent(&skin->owner, false);
        skin->SetEnabled(true);
        const bool isBaked = known->ghost->Bake();
        skin->SetEnabled(!isBaked);
        isComplete &= isBaked;
    }
    return isComplete;
}

void ActorRender::ClearGhost() {
    for (const Ghost& ghost : std::exchange(ghostDic, {})) {
        if (ghost.source) ghost.source->SetEnabled(true);
        ActorGhost::DestoryActorGhost(ghost.ghost.Get());
    }
}

// ---- Queries -----------------------------------------------------------------------------------------------------

std::vector<Ref<Renderer>> ActorRender::GetRenderers() const {
    std::vector<Ref<Renderer>> renderers;
    for (const RenderItem& item : renderList) renderers.push_back(item.renderer);
    return renderers;
}

std::vector<Ref<SkinnedMeshRenderer>> ActorRender::GetSkinnedMeshRenderers() const {
    std::vector<Ref<SkinnedMeshRenderer>> renderers;
    for (const RenderItem& item : renderList)
        if (auto* skin = As<SkinnedMeshRenderer>(item.renderer.Get())) renderers.push_back(skin);
    return renderers;
}

Vector3 ActorRender::GetBoundExtents() const {
    Vector3 largest;
    for (const RenderItem& item : renderList) {
        const Vector3 extents = item.renderer ? item.renderer->GetBounds().extents : Vector3();
        if (glm::dot(extents, extents) > glm::dot(largest, largest)) largest = extents;
    }
    return largest;
}

void ActorRender::DebugLog() const {
    const auto* animator = owner.GetComponent<Animator>();
    for (const RenderItem& item : renderList) {
        if (!item.renderer) continue;
        Renderer& renderer = *item.renderer;
        const auto tell = [&](const char* property, const auto& value) {
            Log::Error("[ActorRender] {0}: {1}, {2}, {3}", property, owner.name, renderer.owner.name, value);
        };
        tell("forceRenderingOff", renderer.isForcedOff);
        tell("sharedMaterial", renderer.GetMaterial() ? renderer.GetMaterial()->name : "");
        tell("layer", renderer.owner.GetLayer());
        tell("activeSelf", renderer.owner.IsActiveSelf());
        tell("activeInHierarchy", renderer.owner.IsActive());
        tell("renderingLayerMask", renderer.renderingLayers);
        if (auto* skin = As<SkinnedMeshRenderer>(&renderer)) tell("sharedMesh", skin->mesh ? skin->mesh->name : "");
        if (animator) {
            tell("avatar", animator->avatar ? animator->avatar->name : "");
            tell("cullingMode", static_cast<int>(animator->cullingMode));
        }
        const std::pair<const char*, Reason> reasons[] = {{"Split", Reason::Split},
                                                          {"Anim", Reason::Anim},
                                                          {"Mesh", Reason::Mesh},
                                                          {"Material", Reason::Material},
                                                          {"Culling", Reason::Culling}};
        for (const auto& [name, reason] : reasons) tell(name, RendererVisibles::IsSetForceReneringOff(renderer, reason));
    }
}

}    // namespace client
