/*
 * Decides for each renderer of an effect whether it is drawn, and requests or releases its
 * material to match. The quality, screen size, distance and particle size checks each write one
 * bit per renderer into `renderingFlags` and mark themselves as used in `usingCalcRenderingFlag`.
 * `UpdateRendererActive` combines the bits, and `SetRenderActive` passes changes on to the
 * renderer, its particle system and the counters. Such a change also requests
 * `UpdateMaterialStates`, which keeps a renderer hidden until its material is ready. The arrays
 * per renderer share the indices of `cullingRendererList`, so its length and order must not change
 * while they are in use.
 */
#include "render/optimize/SRPEffect.h"

#include <algorithm>

#include "assets/pools/materials/MaterialAttach.h"
#include "assets/pools/materials/MaterialMgr.h"
#include "assets/pools/materials/MaterialPropertyBlocks.h"
#include "core/host/SystemInfos.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"
#include "engine/particles/ParticleSystem.h"
#include "render/kernel/SRPEngine.h"
#include "render/optimize/Effects.h"
#include "render/optimize/RendererVisibles.h"
#include "render/optimize/Renderers.h"
#include "render/optimize/particles/MeshParticleRenderer.h"
#include "render/pipeline/Cameras.h"
#include "render/settings/QevRenderPipelineAsset.h"

namespace client {
namespace {

constexpr int lowestQuality = static_cast<int>(SRPQualityLevel::Low);

const ModulesSetting::WebGLEffectSetting& GetWebGLSetting() {
    // Stands in while there is no pipeline asset. It is static because a reference to it is
    // returned.
    static const ModulesSetting::WebGLEffectSetting standard;
    const QevRenderPipelineAsset* asset = SRPEngine::GetPipelineAsset();
    return asset ? asset->modulesSetting->webGLEffect : standard;
}

/// The rendering layers that are hidden at a quality level.
std::uint32_t GetLimitedLayers(int level) {
    constexpr auto inPerfect = static_cast<std::uint32_t>(RenderingLayerMask::DefaultLimitInPQ);
    constexpr auto inGood = static_cast<std::uint32_t>(RenderingLayerMask::DefaultLimitInGQ);
    constexpr auto inNormal = static_cast<std::uint32_t>(RenderingLayerMask::DefaultLimitInNQ);
    // Each level also hides what the levels before it hide: level 2 hides the layers of
    // `inPerfect` and `inGood`. The table has four entries, so `lowestQuality` must not exceed 3.
    constexpr std::uint32_t limited[] = {0, inPerfect, inPerfect | inGood, inPerfect | inGood | inNormal};
    return limited[std::clamp(level, 0, lowestQuality)];
}

}    // namespace

void SRPEffect::Describe() {
    DescribeEnum<CullingFlag>("SRPEffect.CullingFlag", {{"ScreenSize", CullingFlag::ScreenSize},
                                                        {"QualityLod", CullingFlag::QualityLod},
                                                        {"ParticleAvageSize", CullingFlag::ParticleAvageSize}});
    Description<RenderCullingItem>("SRPEffect.RenderCullingItem")
        .Stored("renderer", &RenderCullingItem::renderer)
        .Stored("size", &RenderCullingItem::size);
    Description<SRPEffect>("SRPEffect")
        .Base<Component>()
        .Stored("assetMask", &SRPEffect::assetMask)
        .Stored("cullingFlag", &SRPEffect::cullingFlag)
        .Stored("cullingNear", &SRPEffect::cullingNear)
        .Stored("screenSizeCulling", &SRPEffect::screenSizeCulling)
        .Field("overdraw", &SRPEffect::overdraw)
        .Stored("cullingRendererList", &SRPEffect::cullingRendererList)
        .Method("IsActive", &SRPEffect::IsActive)
        .Method("SetOverrideQualityLevel", &SRPEffect::SetOverrideQualityLevel)
        .Method("SetQualityLevel", &SRPEffect::SetQualityLevel)
        .Method("GetAssetMask", &SRPEffect::GetAssetMask)
        .Method("GetOverdraw", &SRPEffect::GetOverdraw)
        .Method("GetSceneObject", &SRPEffect::GetSceneObject);
}

void SRPEffect::OnCreated() {
    materialAttach = owner.GetComponent<MaterialAttach>();
    // `OnDestroyed` subtracts the size of the list again, so the total is right only if the list
    // keeps its length in between.
    totalParticleSystemCount += static_cast<int>(cullingRendererList.size());
    // A positive value also switches the dynamic speed on, as `UpdateSimulationSpeed` returns at
    // once while it is 0 or less.
    if (SystemInfos::s_isAssetBundle && GetWebGLSetting().useDynaimcSimulationSpeed) simulationSpeed = 1;
    for (const RenderCullingItem& item : cullingRendererList) Renderers::Add(item.renderer.Get(), Renderers::RendererTag::Effect);
    MaterialPropertyBlocks::OnEffectAwake(*this);
}

void SRPEffect::OnEnabled() {
    const bool isFirst = activeState == ActiveState::None;
    activeState = ActiveState::Enable;
    // Renderers that were hidden before the first activation have already been subtracted.
    if (isFirst) actParticleSystemCount += static_cast<int>(cullingRendererList.size());
    // While the effect is not active, `SetRenderActive` changes just the effect's own count. The
    // total therefore takes the whole count here and gives it back in `OnDisabled`.
    totalActParticleSystemCount += actParticleSystemCount;
    if (isFirst && !Has(assetMask, AssetMaskFlag::UI)) {
        Effects::Instance().AddEffect(*this);
        if (const QevRenderPipelineAsset* asset = SRPEngine::GetPipelineAsset())
            SetQualityLevel(static_cast<int>(asset->quality.qualityLevel));
        CalcPartilceAvageSize();
    }
    isDirtyScreenSizeCulling = isJustEnabled = true;
    Effects::Instance().OnEffectEnable(*this);
    isNeedUpdateMatActState = true;
    // No renderer counts as loaded after this, so `UpdateMaterialStates` examines the active ones
    // again.
    std::fill(materialActiveStates.begin(), materialActiveStates.end(), MaterialActiveState::None);
    // With LOD textures, the renderers start hidden and `OnFrame` shows them once their materials
    // are ready. Otherwise the states are settled at once, and materials that are ready show
    // without a delay.
    if (Effects::isUseLodTexture)
        TrySetAllMaterialRenderingOff();
    else
        UpdateMaterialStates();
}

void SRPEffect::OnFrame() {
    if (std::exchange(isJustEnabled, false)) StopUnseenSystems();
    UpdateSimulationSpeed();
    UpdateMaterialStates();
}

void SRPEffect::OnDisabled() {
    activeState = ActiveState::Disable;
    // The culling slots are kept for now. The flag makes the next `TryEnableScreenSizeCulling`
    // check again whether culling is allowed, and release the slots if it is not.
    isDirtyScreenSizeCulling = true;
    Effects::Instance().OnEffectDisable(*this);
    totalActParticleSystemCount -= actParticleSystemCount;
}

void SRPEffect::OnDestroyed() {
    totalParticleSystemCount -= static_cast<int>(cullingRendererList.size());
    for (const RenderCullingItem& item : cullingRendererList) {
        Renderers::Remove(item.renderer.Get());
        RendererVisibles::UnRegister(item.renderer.Get());
    }
    MaterialPropertyBlocks::OnEffectDestroy(*this);
    Effects::Instance().OnEffectDestroy(*this);
    Effects::Instance().RemoveEffect(*this);
    // Passes false because the renderers need no update any more and just the slots have to be
    // released.
    TryDisableScreenSizeCulling(false);
}

// Which renderers are drawn

void SRPEffect::TryCreateRenderingFlags() {
    // The arrays are created when the first check needs them. All bits start as passed, so a check
    // that has not run yet hides nothing. Other methods take empty arrays to mean that no check
    // has been applied.
    if (!renderingFlags.empty()) return;
    renderingFlags.assign(cullingRendererList.size(), 0xFF);
    rendereringActives.assign(cullingRendererList.size(), true);
}

void SRPEffect::SetCheck(int index, int check, bool isPassed) {
    std::uint8_t& flags = renderingFlags[index];
    flags = static_cast<std::uint8_t>(isPassed ? flags | check : flags & ~check);
}

bool SRPEffect::CalcIsRendererActive(int index) const {
    constexpr int all = Quality | ScreenSize | QualityLod | ParticleSize;
    const int checks = GetUsedChecks();
    // The mask leaves the checks that are in use and have failed, and one such bit is enough to
    // hide the renderer. If `Quality` and `ScreenSize` are in use and the `ScreenSize` bit is
    // cleared, `ScreenSize` remains and the renderer is hidden. If `ScreenSize` is not in use, the
    // same cleared bit has no effect.
    return renderingFlags.empty() || (!(checks & ForceRenderingOff) && !(checks & all & ~renderingFlags[index]));
}

int SRPEffect::UpdateRendererActive(int index) {
    constexpr int cost = 10;
    Renderer* renderer = cullingRendererList[index].renderer.Get();
    if (!renderer) return 0;
    SetRenderActive(index, *renderer, CalcIsRendererActive(index), IsForceStop(index));
    return cost;
}

/// Particle systems pause while they are off screen or far away. They stop if another check hides them.
bool SRPEffect::IsForceStop(int index) const {
    // `ForceRenderingOff` applies to the whole effect and has no result per renderer, so it counts
    // as failed whenever it is in use. The next line leaves out `ScreenSize` and `QualityLod`,
    // because these two should just pause a system.
    const int failed = GetUsedChecks() & (~renderingFlags[index] | ForceRenderingOff);
    return (failed & (Quality | ForceRenderingOff | ParticleSize)) != 0;
}

/// Particle systems of the children are enabled after the effect, and then start to play even if they are hidden.
void SRPEffect::StopUnseenSystems() {
    for (int i = 0; i < static_cast<int>(renderingFlags.size()); ++i) {
        const Renderer* renderer = cullingRendererList[i].renderer.Get();
        auto* system = renderer && IsForceStop(i) ? renderer->owner.GetComponent<ParticleSystem>() : nullptr;
        if (system) system->Stop();
    }
}

void SRPEffect::SetRenderActive(int index, Renderer& renderer, bool isActive, bool isForceStop) {
    // Nothing below runs unless the state really changes. This keeps the counters exact, as each
    // change moves them by one, and avoids restarting systems that already play.
    if (std::exchange(rendereringActives[index], isActive) == isActive) return;
    const int change = isActive ? 1 : -1;
    actParticleSystemCount += change;
    if (IsActive()) totalActParticleSystemCount += change;
    RendererVisibles::SetForceRenderingOff(&renderer, !isActive, RendererVisibles::RenderingReason::Culling);
    isNeedUpdateMatActState = true;

    auto* system = renderer.owner.GetComponent<ParticleSystem>();
    if (!system) return;
    if (isForceStop) return system->Stop();
    // `UpdateSimulationSpeed` skips hidden renderers, so a system may have missed a change of
    // speed and gets the current one here.
    if (simulationSpeed > 0) system->simulationSpeed = simulationSpeed;
    const bool isPausing = system->cullingMode == ParticleCulling::Pause;
    // Looping systems that never pause may have been stopped, too.
    if (isActive && (isPausing || system->isLooping)) system->Play();
    // A system that neither loops nor has the mode `Pause` is not paused here, so a short burst
    // can run to its end while it is hidden.
    if (!isActive && (isPausing || (system->isLooping && system->cullingMode == ParticleCulling::Automatic))) system->Pause();
}

int SRPEffect::SetQualityLevel(int level) {
    // Added in 64 bits, so that an extreme level plus the bias cannot overflow before it is
    // clamped.
    const std::int64_t biased = std::int64_t{level} + GetWebGLSetting().qualityLodBias;
    const int newLevel = static_cast<int>(std::clamp<std::int64_t>(biased, 0, lowestQuality));
    // The new level is stored even while an override is in force, because
    // `SetOverrideQualityLevel` returns to it when the override ends.
    if (std::exchange(qualityLevel, newLevel) == newLevel || overrideQualityLevel >= 0) return 0;
    TryCreateRenderingFlags();
    usingCalcRenderingFlag |= Quality;
    return CalcRenderersQualityActive(qualityLevel, Quality);
}

int SRPEffect::CalcRenderersQualityActive(int level, int check) {
    const std::uint32_t limitedLayers = GetLimitedLayers(level);
    int cost = 0;
    for (int i = 0; i < static_cast<int>(cullingRendererList.size()); ++i) {
        const Renderer* renderer = cullingRendererList[i].renderer.Get();
        if (!renderer) continue;
        // One limited layer is enough to fail, even if the renderer is on other layers, too.
        SetCheck(i, check, !(renderer->renderingLayers & limitedLayers));
        cost += UpdateRendererActive(i);
    }
    return cost;
}

void SRPEffect::SetOverrideQualityLevel(int level) {
    if (std::exchange(overrideQualityLevel, level) == level) return;
    TryCreateRenderingFlags();
    usingCalcRenderingFlag |= Quality;
    // A negative level means that there is no override, and the stored `qualityLevel` applies
    // again.
    CalcRenderersQualityActive(level >= 0 ? level : qualityLevel, Quality);
}

void SRPEffect::SetOverrideCalcRenderingFlag(int flags) {
    if (std::exchange(overrideCalcRenderingFlag, flags) == flags) return;
    UpdateAllRenderersActive();
}

void SRPEffect::SetForceRendereringOff(bool isOff) {
    usingCalcRenderingFlag = isOff ? usingCalcRenderingFlag | ForceRenderingOff : usingCalcRenderingFlag & ~ForceRenderingOff;
    if (IsActive()) UpdateAllRenderersActive();
}

void SRPEffect::UpdateAllRenderersActive() {
    TryCreateRenderingFlags();
    for (int i = 0; i < static_cast<int>(cullingRendererList.size()); ++i) UpdateRendererActive(i);
}

void SRPEffect::DisableOptimizeInUI() {
    isUsingInUI = true;
    Effects::Instance().OnAssetMaskChanged(*this);    // an effect that has become a part of the UI needs no depth map
    SetForceRendereringOff(false);
    SetOverrideQualityLevel(static_cast<int>(SRPQualityLevel::Perfect));
    SetOverrideCalcRenderingFlag(0);
}

// Ends both overrides. If `DisableOptimizeInUI` cleared a forced hiding, that is not restored, so
// a caller that still wants it must set it again.
void SRPEffect::ResumeOptimizeInUI() {
    isUsingInUI = false;
    SetOverrideQualityLevel(-1);
    SetOverrideCalcRenderingFlag(-1);
}

// Size on the screen

bool SRPEffect::IsCanEnable(CullingFlag flag) const {
    return IsActive() && Has(cullingFlag, flag) && !cullingRendererList.empty();
}

void SRPEffect::CalcCullingSetting(const ModulesSetting::EffectSetting& setting) {
    for (const ModulesSetting::CullingItem& item : setting.cullings) {
        // The first item that shares a bit with `assetMask` wins, so the order of the settings
        // matters. If none matches, the earlier defaults stay.
        if (!(item.assetMask & static_cast<int>(assetMask))) continue;
        defaultCullingNear = item.cullingNear;
        defaultCullingSize = item.screenSizeCulling;
        return;
    }
}

// Returns half sizes: a size of 2 with a scale of (-3, 1, 1) gives (3, 1, 1). The renderer must
// exist, which the callers check first.
Vector3 SRPEffect::GetExtents(const RenderCullingItem& item) const {
    return glm::abs(item.renderer->GetTransform().GetWorldScale()) * (item.size * 0.5f);    // negative scales mirror it
}

int SRPEffect::TryEnableScreenSizeCulling(const ModulesSetting::EffectSetting& setting) {
    constexpr int slotCost = 100;
    if (!std::exchange(isDirtyScreenSizeCulling, false)) return 0;
    const bool isAllowed = IsCanEnable(CullingFlag::ScreenSize);
    // Old slots are removed in either case. If culling is no longer allowed, the renderers it has
    // hidden must be shown again here. Otherwise the loop below resets their checks anyway.
    int cost = TryDisableScreenSizeCulling(!isAllowed) + 1;
    if (!isAllowed) return cost;
    CalcCullingSetting(setting);
    TryCreateRenderingFlags();
    for (int i = 0; i < static_cast<int>(cullingRendererList.size()); ++i) {
        const RenderCullingItem& item = cullingRendererList[i];
        SetCheck(i, ScreenSize, true);
        cost += UpdateRendererActive(i);
        // A missing renderer still gets an entry, so that `cullingIds[i]` belongs to
        // `cullingRendererList[i]`.
        cullingIds.push_back(item.renderer ? WebGLBoundsCullings::Instance().AddCullingBounds(item.renderer->GetBounds().center,
                                                                                              GetExtents(item), GetCullingNear(),
                                                                                              GetCullingSize(), this, i)
                                           : noSlot);
        cost += item.renderer ? slotCost : 1;
    }
    // By now each existing renderer is marked as passed, so the check hides nothing until
    // `SetRendererCullingState` reports one as culled.
    usingCalcRenderingFlag |= ScreenSize;
    return cost;
}

int SRPEffect::TryDisableScreenSizeCulling(bool isResetRender) {
    usingCalcRenderingFlag &= ~ScreenSize;
    if (cullingIds.empty()) return 0;
    int cost = 1;
    for (int i = 0; i < static_cast<int>(cullingIds.size()); ++i) {
        WebGLBoundsCullings::Instance().RemoveCullingBounds(cullingIds[i]);
        if (isResetRender) cost += SetRendererCullingState(i, true);
    }
    cullingIds.clear();
    return cost;
}

int SRPEffect::TryCalcBounds(const ModulesSetting::EffectSetting& setting) {
    constexpr int restCost = 5, moveCost = 10, slotCost = 100;
    if (cullingIds.empty() || !IsCanEnable(CullingFlag::ScreenSize)) return 0;
    const Vector3 position = GetTransform().GetPosition(), scale = GetTransform().GetWorldScale();
    const Quaternion rotation = GetTransform().GetRotation();
    // Compares the transform of the effect itself. Renderers that move inside an effect at rest
    // keep their old bounds, which saves reading the bounds of each one.
    if (IsSame(position, oldPositionWS) && IsSame(scale, oldScaleWS) && IsSame(rotation, oldRotationWS)) return restCost;
    oldPositionWS = position;
    oldScaleWS = scale;
    oldRotationWS = rotation;
    CalcCullingSetting(setting);
    int cost = moveCost;
    for (std::size_t i = 0; i < cullingIds.size(); ++i) {
        const RenderCullingItem& item = cullingRendererList[i];
        if (!item.renderer) continue;
        WebGLBoundsCullings::Instance().UpdateCullingBounds(cullingIds[i], item.renderer->GetBounds().center, GetExtents(item),
                                                            GetCullingNear(), GetCullingSize());
        cost += slotCost;
    }
    return cost;
}

int SRPEffect::SetRendererCullingState(int index, bool isActive) {
    // Rejects indices outside the arrays, which includes any index while `renderingFlags` is still
    // empty.
    if (index < 0 || index >= static_cast<int>(renderingFlags.size()) || !cullingRendererList[index].renderer) return 1;
    SetCheck(index, ScreenSize, isActive);
    return UpdateRendererActive(index);
}

// Distance

int SRPEffect::UpdateQualityLod(const ModulesSetting::EffectSetting& setting, Vector3 cameraPosition, int level) {
    if (!IsCanEnable(CullingFlag::QualityLod)) return 0;
    if (overrideQualityLevel >= 0) level = overrideQualityLevel;
    const float distance = glm::distance(cameraPosition, GetTransform().GetPosition());
    // The first item that fits wins, and it can only lower the quality. At level 1 and a distance
    // of 60, an item for level 2 beyond 20 that precedes one for level 3 beyond 50 gives level 2.
    // Items for greater distances must therefore come first.
    for (const ModulesSetting::QualityLodItem& item : setting.qualityLods) {
        const int itemLevel = static_cast<int>(item.QualityLevel);
        if (!(item.assetMask & static_cast<int>(assetMask)) || !(distance > item.distance) || itemLevel <= level) continue;
        level = itemLevel;
        break;
    }
    if (std::exchange(qualityLodLevel, level) == level) return 1;
    TryCreateRenderingFlags();
    usingCalcRenderingFlag |= QualityLod;
    return CalcRenderersQualityActive(level, QualityLod) + 1;
}

void SRPEffect::TryDisableQualityLod() {
    // Without this reset, a later `UpdateQualityLod` that arrives at the old level would see no
    // change and would not put the check into use again.
    qualityLodLevel = static_cast<int>(SRPQualityLevel::Perfect);
    usingCalcRenderingFlag &= ~QualityLod;
    for (int i = 0; i < static_cast<int>(renderingFlags.size()); ++i) {
        SetCheck(i, QualityLod, false);
        UpdateRendererActive(i);
    }
}

// The rest

/// If an effect has many renderers, this hides the smallest ones.
void SRPEffect::CalcPartilceAvageSize() {
    const ModulesSetting::WebGLEffectSetting& setting = GetWebGLSetting();
    const int count = static_cast<int>(cullingRendererList.size());
    if (!Has(cullingFlag, CullingFlag::ParticleAvageSize) || !setting.useParticleAvageSizeCulling || count == 0 ||
        count <= setting.avageSizeCountLimit)
        return;
    float sum = 0;
    int measured = 0;
    for (const RenderCullingItem& item : cullingRendererList) {
        // Large renderers are left out so that they don't raise the average. With sizes 1, 5 and
        // 30, a size limit of 10 and a factor of 0.5, the average is 3 and the threshold 1.5, so
        // just the renderer of size 1 is hidden.
        if (!(item.size < setting.avageSizeCalceSizeLimit)) continue;
        sum += item.size;
        ++measured;
    }
    if (measured == 0) return;
    const float threshold = sum / static_cast<float>(measured) * setting.avageSizePercent;
    TryCreateRenderingFlags();
    usingCalcRenderingFlag |= ParticleSize;
    for (int i = 0; i < count; ++i) {
        SetCheck(i, ParticleSize, !(cullingRendererList[i].size < threshold));
        UpdateRendererActive(i);
    }
}

int SRPEffect::UpdateSoftParticles() {
    const bool isSoft = IsActive() && Has(assetMask, AssetMaskFlag::SoftParticle);
    // Returns the change for a running count: 1 when the effect starts to count as soft, -1 when
    // it stops, and 0 otherwise.
    return isSoft - std::exchange(isCountedAsSoft, isSoft);
}

int SRPEffect::UpdateRendererOrder(int offset) {
    // The offset is added to the existing order, so a second run would shift the renderers twice.
    if (isRenderOrdered || cullingRendererList.empty()) return 0;
    isRenderOrdered = true;
    int moved = 0;
    for (const RenderCullingItem& item : cullingRendererList) {
        if (!item.renderer) continue;
        item.renderer->sortingOrder += offset;
        ++moved;
    }
    return moved;
}

/// Slows effects of the world down while there is no main camera.
void SRPEffect::UpdateSimulationSpeed() {
    constexpr float unseenSpeed = 0.1f;
    // `rendereringActives` is filled together with `renderingFlags`, so the loop below could not
    // index it while the flags are empty.
    if (simulationSpeed <= 0 || renderingFlags.empty()) return;
    const bool isFull = Has(assetMask, AssetMaskFlag::UI) || isUsingInUI || Cameras::IsMainCameraEnable() ||
                        Effects::Instance().GetIsDynamicSimulationSpeedOff();
    const float target = isFull ? 1 : unseenSpeed;
    if (std::exchange(simulationSpeed, target) == target) return;
    for (std::size_t i = 0; i < cullingRendererList.size(); ++i) {
        const Renderer* renderer = cullingRendererList[i].renderer.Get();
        if (!renderer || !rendereringActives[i]) continue;
        if (auto* system = renderer->owner.GetComponent<ParticleSystem>())
            system->simulationSpeed = target;
        else if (auto* particle = renderer->owner.GetComponent<MeshParticleRenderer>())
            particle->simulationSpeed = target;
    }
}

void SRPEffect::TrySetAllMaterialRenderingOff() {
    // `UpdateMaterialStates` also returns without a `MaterialAttach`, so nothing would lift the
    // `Material` reason again and the renderers would stay hidden.
    if (!materialAttach) return;
    for (const RenderCullingItem& item : cullingRendererList)
        RendererVisibles::SetForceRenderingOff(item.renderer.Get(), true, RendererVisibles::RenderingReason::Material);
}

/// `MaterialAttach` counts each effect once, even if several of its renderers share the material.
bool SRPEffect::IsMaterialWanted(const Ref<Material>& material) const {
    for (std::size_t i = 0; i < materialActiveStates.size(); ++i) {
        const Ref<Renderer>& renderer = cullingRendererList[i].renderer;
        if (renderer && IsWanted(materialActiveStates[i]) && MaterialMgr::Instance().GetSharedMaterial(renderer) == material)
            return true;
    }
    return false;
}

void SRPEffect::UpdateMaterialStates() {
    using enum MaterialActiveState;
    constexpr int trigger = MaterialAttach::SRPEffect;
    if (!isNeedUpdateMatActState || !materialAttach) return;
    materialActiveStates.resize(cullingRendererList.size());
    const bool isUseLod = Effects::isUseLodTexture && !Has(assetMask, AssetMaskFlag::UI) && !isUsingInUI;
    // Cleared before the loop, because the loop sets it again for materials that are still
    // loading.
    isNeedUpdateMatActState = false;
    for (std::size_t i = 0; i < cullingRendererList.size(); ++i) {
        const Ref<Renderer>& renderer = cullingRendererList[i].renderer;
        MaterialActiveState& state = materialActiveStates[i];
        const bool isWanted = IsWanted(state);
        const bool isActive = CalcIsRendererActive(static_cast<int>(i));
        // Skips renderers that are active with a loaded material, and hidden ones that hold no
        // claim to theirs. An active renderer whose material is still loading passes, so that it
        // is asked again.
        if (!renderer || (isActive ? state == EnableAndLoaded : !isWanted)) continue;
        const Ref<Material> material = MaterialMgr::Instance().GetSharedMaterial(renderer);
        if (!isActive) {
            // The renderer may become active again while a frame is drawn. It must then wait for the next frame, as its textures
            // may be unloaded.
            RendererVisibles::SetForceRenderingOff(renderer.Get(), true, RendererVisibles::RenderingReason::Material);
            // Set before the question below, so that this renderer's old state no longer counts.
            // The material is released once no other renderer of the effect wants it.
            state = Disable;
            if (!IsMaterialWanted(material)) materialAttach->DisableMaterial(material, trigger);
            continue;
        }
        // Requested when the renderer starts to want the material. While it loads, later passes
        // just ask whether it is ready and then lift the `Material` reason.
        if (!isWanted) materialAttach->EnableMaterial(material, trigger, isUseLod);
        const bool isReady = materialAttach->IsMaterialCanRendering(material);
        state = isReady ? EnableAndLoaded : EnableAndLoading;
        RendererVisibles::SetForceRenderingOff(renderer.Get(), !isReady, RendererVisibles::RenderingReason::Material);
        if (!isReady) isNeedUpdateMatActState = true;    // check again in the next frame
    }
}

}    // namespace client
