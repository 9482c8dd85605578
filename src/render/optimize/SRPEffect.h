#pragma once

#include <vector>

#include "engine/graphics/components/Renderer.h"
#include "render/optimize/AssetMaskFlag.h"
#include "render/optimize/culling/WebGLBoundsCullings.h"
#include "render/optimize/instancing/ModulesSetting.h"

namespace client {

class MaterialAttach;

/// Why renderers of an effect may be hidden: they are small on the screen, far away, or smaller than the other renderers of the
/// effect.
enum class EffectCullingFlag { ScreenSize = 1, QualityLod = 2, ParticleAvageSize = 4 };
constexpr bool IsFlags(EffectCullingFlag) { return true; }

/// Sits on the root of an effect, lists its renderers, and decides which of them are drawn:
///     {"type": "SRPEffect", "assetMask": "Default|SoftParticle", "cullingRendererList": [{"renderer": "Flames", "size": 1.5}]}
/// A renderer is hidden if its `renderingLayers` limit it to a higher quality level (`RenderingLayerMask::DefaultLimitInPQ` and
/// the two after it), if it is small on the screen, or if it is far away. Its particle system pauses or stops meanwhile. If a
/// `MaterialAttach` on the same object lists the materials, they are loaded only for renderers that are drawn, and each renderer
/// stays hidden until its material is ready.
/// Effects of the UI are always drawn completely. Others are while they are used in the UI:
///     effect.DisableOptimizeInUI();
///     effect.ResumeOptimizeInUI();
class SRPEffect final : public Component, public IBoundsCullingObserver {
public:
    static void Describe();

    using CullingFlag = EffectCullingFlag;

    struct RenderCullingItem {
        Ref<Renderer> renderer;
        float size = 0;    // width of what it draws, before the object's scale is applied
    };

    AssetMaskFlag assetMask = AssetMaskFlag::Default;
    /// The checks that may hide renderers.
    CullingFlag cullingFlag = CullingFlag::ScreenSize | CullingFlag::QualityLod | CullingFlag::ParticleAvageSize;
    float cullingNear = 0, screenSizeCulling = 0;    // 0: use the values of the settings
    int overdraw = 0;                                // measured by the author of the effect, for profiling
    std::vector<RenderCullingItem> cullingRendererList;

    // The number of renderers in all effects, and of those that may currently be drawn.
    static inline int totalParticleSystemCount = 0, totalActParticleSystemCount = 0;
    int GetActParticleSystemCount() const { return actParticleSystemCount; }

    AssetMaskFlag GetAssetMask() const { return assetMask; }
    int GetOverdraw() const { return overdraw; }
    SceneObject& GetSceneObject() const { return owner; }
    bool IsActive() const override { return activeState == ActiveState::Enable; }

    void DisableOptimizeInUI();
    void ResumeOptimizeInUI();
    /// Sets an `SRPQualityLevel` that replaces that of the game. -1 removes it.
    void SetOverrideQualityLevel(int level);
    /// Hides the whole effect and stops its particles.
    void SetForceRendereringOff(bool isOff);

    // Called by `Effects`. Functions that return a number return the cost of the call.
    int SetQualityLevel(int level);
    int OnCullingInvoke(bool active, int param) override { return SetRendererCullingState(param, active); }
    void SetDirtyScreenSizeCulling() { isDirtyScreenSizeCulling = true; }
    int TryEnableScreenSizeCulling(const ModulesSetting::EffectSetting& setting);
    int TryDisableScreenSizeCulling(bool isResetRender);
    int TryCalcBounds(const ModulesSetting::EffectSetting& setting);
    int UpdateQualityLod(const ModulesSetting::EffectSetting& setting, Vector3 cameraPosition, int level);
    void TryDisableQualityLod();
    /// How much the number of active effects with soft particles has changed since the last call: -1, 0 or 1.
    int UpdateSoftParticles();
    /// Adds the offset to the sorting order of all renderers. Works only once. Returns the number of renderers changed.
    int UpdateRendererOrder(int offset);

    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    /// The checks, as bits. `renderingFlags` holds the checks that a renderer passes.
    enum CalcRenderingFlag { Quality = 1, ScreenSize = 2, QualityLod = 4, ForceRenderingOff = 8, ParticleSize = 16 };
    enum class MaterialActiveState : std::uint8_t { None, EnableAndLoading, EnableAndLoaded, Disable };
    enum class ActiveState { None, Enable, Disable };

    void SetOverrideCalcRenderingFlag(int flags);
    int GetUsedChecks() const { return overrideCalcRenderingFlag >= 0 ? overrideCalcRenderingFlag : usingCalcRenderingFlag; }
    bool IsCanEnable(CullingFlag flag) const;
    void TryCreateRenderingFlags();
    void SetCheck(int index, int check, bool isPassed);
    bool CalcIsRendererActive(int index) const;
    int UpdateRendererActive(int index);
    bool IsForceStop(int index) const;
    void StopUnseenSystems();
    void UpdateAllRenderersActive();
    void SetRenderActive(int index, Renderer& renderer, bool isActive, bool isForceStop);
    int CalcRenderersQualityActive(int level, int check);
    int SetRendererCullingState(int index, bool isActive);
    void CalcCullingSetting(const ModulesSetting::EffectSetting& setting);
    Vector3 GetExtents(const RenderCullingItem& item) const;
    float GetCullingNear() const { return cullingNear > 0 ? cullingNear : defaultCullingNear; }
    float GetCullingSize() const { return screenSizeCulling > 0 ? screenSizeCulling : defaultCullingSize; }
    void CalcPartilceAvageSize();
    void UpdateSimulationSpeed();
    static bool IsWanted(MaterialActiveState state) {
        return state == MaterialActiveState::EnableAndLoading || state == MaterialActiveState::EnableAndLoaded;
    }
    bool IsMaterialWanted(const Ref<Material>& material) const;
    void UpdateMaterialStates();
    void TrySetAllMaterialRenderingOff();

    static constexpr int noSlot = -1;
    // One entry for each renderer. Empty until first used.
    std::vector<std::uint8_t> renderingFlags, rendereringActives;
    std::vector<int> cullingIds;    // slots in `WebGLBoundsCullings`; `noSlot` for renderers that no longer exist
    std::vector<MaterialActiveState> materialActiveStates;

    int actParticleSystemCount = 0;
    int usingCalcRenderingFlag = 0, overrideCalcRenderingFlag = -1;    // the checks that apply
    int qualityLevel = 0, overrideQualityLevel = -1, qualityLodLevel = 0;
    float defaultCullingNear = 0, defaultCullingSize = 0;
    Vector3 oldPositionWS, oldScaleWS;
    Quaternion oldRotationWS = noRotation;
    float simulationSpeed = 0;    // 0: each particle system keeps its own speed
    Ref<MaterialAttach> materialAttach;
    ActiveState activeState = ActiveState::None;
    bool isDirtyScreenSizeCulling = false;
    bool isJustEnabled = false;    // until the next frame
    bool isRenderOrdered = false;
    bool isNeedUpdateMatActState = true;
    bool isUsingInUI = false;
    bool isCountedAsSoft = false;
};

}    // namespace client
