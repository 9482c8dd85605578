#pragma once

#include <vector>

#include "engine/graphics/components/Renderer.h"
#include "render/optimize/AssetMaskFlag.h"
#include "render/optimize/culling/WebGLBoundsCullings.h"
#include "render/optimize/instancing/ModulesSetting.h"

namespace client {

class MaterialAttach;

/// Why parts of an effect may be left out: they are small on the screen, far away, or small next to the others.
enum class EffectCullingFlag { ScreenSize = 1, QualityLod = 2, ParticleAvageSize = 4 };
constexpr bool IsFlags(EffectCullingFlag) { return true; }

/// Stands at the root of an effect, lists its renderers, and says which of them are drawn:
///     {"type": "SRPEffect", "assetMask": "Default|SoftParticle", "cullingRendererList": [{"renderer": "Flames", "size": 1.5}]}
/// A renderer is left out below its quality level (`RenderingLayerMask::DefaultLimitInPQ` and its two neighbours, in
/// `renderingLayers`), where it is small on the screen, or far away. Particle systems pause or stop meanwhile. Materials that a
/// `MaterialAttach` beside it lists are fetched for what is drawn, and a renderer waits for its own.
/// Effects that belong to the UI are always complete, and so are others between these two calls:
///     effect.DisableOptimizeInUI();
///     effect.ResumeOptimizeInUI();
class SRPEffect final : public Component, public IBoundsCullingObserver {
public:
    static void Describe();

    using CullingFlag = EffectCullingFlag;

    struct RenderCullingItem {
        Ref<Renderer> renderer;
        float size = 0;    // how wide its picture is, before the object's scale
    };

    AssetMaskFlag assetMask = AssetMaskFlag::Default;
    CullingFlag cullingFlag = CullingFlag::ScreenSize | CullingFlag::QualityLod | CullingFlag::ParticleAvageSize;    // allowed
    float cullingNear = 0, screenSizeCulling = 0;    // 0 for those of the settings
    int overdraw = 0;                                // as its author has measured it, for the profiles
    std::vector<RenderCullingItem> cullingRendererList;

    // Renderers of all effects, and those of them that may be drawn now.
    static inline int totalParticleSystemCount = 0, totalActParticleSystemCount = 0;
    int GetActParticleSystemCount() const { return actParticleSystemCount; }

    AssetMaskFlag GetAssetMask() const { return assetMask; }
    int GetOverdraw() const { return overdraw; }
    SceneObject& GetSceneObject() const { return owner; }
    bool IsActive() const override { return activeState == ActiveState::Enable; }

    void DisableOptimizeInUI();
    void ResumeOptimizeInUI();
    /// A `SRPQualityLevel` in place of that of the game; -1 for none.
    void SetOverrideQualityLevel(int level);
    /// Hides it whole and stops its particles.
    void SetForceRendereringOff(bool isOff);

    // For `Effects`. What returns a number tells what it has cost.
    int SetQualityLevel(int level);
    int OnCullingInvoke(bool active, int param) override { return SetRendererCullingState(param, active); }
    void SetDirtyScreenSizeCulling() { isDirtyScreenSizeCulling = true; }
    int TryEnableScreenSizeCulling(const ModulesSetting::EffectSetting& setting);
    int TryDisableScreenSizeCulling(bool isResetRender);
    int TryCalcBounds(const ModulesSetting::EffectSetting& setting);
    int UpdateQualityLod(const ModulesSetting::EffectSetting& setting, Vector3 cameraPosition, int level);
    void TryDisableQualityLod();
    /// Moves it in the drawing order, once; the number of renderers that moved.
    int UpdateRendererOrder(int offset);

    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    /// The checks, as bits. A renderer holds those that it passes.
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
    // For each renderer; empty until somebody needs them.
    std::vector<std::uint8_t> renderingFlags, rendereringActives;
    std::vector<int> cullingIds;    // its slot in `WebGLBoundsCullings`; `noSlot` for one that is gone
    std::vector<MaterialActiveState> materialActiveStates;

    int actParticleSystemCount = 0;
    int usingCalcRenderingFlag = 0, overrideCalcRenderingFlag = -1;    // the checks that count
    int qualityLevel = 0, overrideQualityLevel = -1, qualityLodLevel = 0;
    float defaultCullingNear = 0, defaultCullingSize = 0;
    Vector3 oldPositionWS, oldScaleWS;
    float simulationSpeed = 0;    // 0: everybody plays at the speed of his own
    Ref<MaterialAttach> materialAttach;
    ActiveState activeState = ActiveState::None;
    bool isDirtyScreenSizeCulling = false;
    bool isJustEnabled = false;    // until its next frame
    bool isRenderOrdered = false;
    bool isNeedUpdateMatActState = true;
    bool isUsingInUI = false;
};

}    // namespace client
