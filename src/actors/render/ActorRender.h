#pragma once

#include <memory>

#include "actors/render/IActorRender.h"
#include "actors/render/PlaneTest.h"
#include "assets/pools/attach/SceneObjectAttach.h"
#include "assets/pools/materials/MaterialMgr.h"
#include "engine/base/Callback.h"

namespace client {

class ActorAnimController;
class ActorGhost;
class IActorRenderEffect;

/// The appearance of a figure, or of a part that it wears. It is on the root object of the template and lists the renderers.
/// Scripts use it:
///     figure:SetIsCastShadow(true)
///     figure:PlayFadeEffect(true, 0.5, function() print("He is here") end)
///     figure:Clear()    -- before the figure returns to the pool
/// Meshes and materials are loaded once the main camera has seen the figure, and it is drawn only when all are loaded. Each
/// reason to hide it has its own bit in `RendererVisibles`.
class ActorRender final : public Component, public IActorRender {
public:
    static void Describe();
    ActorRender();
    ~ActorRender() override;

    struct RenderItem {
        Ref<Renderer> renderer;
        // Looked up by their ids when the component is created.
        Ref<Material> highMaterial, uiMaterial;
        int highMaterialId = 0;
        int uiMaterialId = 0;          // for figures in the UI
        bool notCastShadow = false;    // never on the layer of shadow casters
    };
    std::vector<RenderItem> renderList;
    Ref<MaterialAttach> materialAttach;
    Ref<MeshAttach> meshAttach;
    std::vector<Ref<SceneObjectAttach>> allAttachEffects;

    /// From 0 to 3. Only 3 makes a difference: it selects the materials and the layer for the UI.
    void SetMaterialQuality(int newQuality);
    int GetMaterialQuality() const { return materialQuality; }
    /// Applies to all renderers; null restores their own materials.
    void SetRenderOverrideMaterial(const Ref<Material>& material);
    void SetIsCastShadow(bool isCast);
    void SetIsDisableAllAttachEffects(bool isDisable, int newEffectQualityLevel);
    void SetIsHdTexture(bool isHd);
    /// A queue of 3000 or more gives the figure its own clones of the materials; a lower one restores the shared materials.
    void SetRenderQueue(int queue);

    // These replace each other: only the last one set is visible.
    void SetIsGray(bool newIsGray);
    void SetIsMultiColor(bool newIsMultiColor, Color newMultiColor);
    /// `newPostEffectType` has the bits of `OptimizeShaderKeywordAsset`.
    void SetPostEffect(bool isEnable, int newPostEffectType, Vector4 param);

    void SetIsMainRole(bool newIsMainRole);
    void SetAnimatorIsAlwaysAnimate(bool isAlwaysAnimate);
    /// If true, the figure is loaded even if the main camera does not see it.
    void SetIgnorePlaneTest(bool isIgnored);
    void SetUseMeshLODLevel(int level) override;
    /// Above 0, textures that are loaded from now on are small versions.
    void SetUseMaterialLODLevel(int level) override;
    void SetIsUseLODCulling(bool useCulling, int newLodLevelBias);

    /// Sets or clears one `RendererVisibles::RenderingReason` to hide the renderers.
    void SetRenderingValue(bool isOff, int reason);
    /// Whether the reason has been set or cleared since the figure came from the pool.
    bool HasRenderingValue(int reason) const { return (knownReasons >> reason & 1u) != 0; }
    void TrySetForceRenderingOff(bool isOff, int reason) { SetRenderingValue(isOff, reason); }
    void StartLoadAttachEffect();
    /// False while a renderer is hidden because its material or mesh is still loading.
    bool IsMatAndMeshReady() const;

    const std::vector<RenderItem>& GetRenderList() const { return renderList; }
    void SetRenderList(const std::vector<RenderItem>& list);
    std::vector<Ref<Material>> GetMaterialsByQuality(int quality) const;
    std::vector<Ref<Renderer>> GetRenderers() const;    // including null for destroyed ones
    std::vector<Ref<SkinnedMeshRenderer>> GetSkinnedMeshRenderers() const override;
    Attaches GetAttach() const override { return {meshAttach, materialAttach}; }
    SceneObject& GetSceneObject() const override { return owner; }
    Vector3 GetBoundExtents() const override;

    /// See `ActorAnimController::PreActiveClip`. Without an animation the callback is called at once.
    void PreActiveAnimationClip(const std::string& clipNames, bool isForceRenderingOff, const Callback<void()>& complete);

    void PlayDissolveEffect(const Ref<Texture>& texture);
    void PlayFadeEffect(bool isFadeIn, float seconds, const Callback<void()>& complete);
    void PlayBlinkEffect();
    void StopAllRenderEffects();
    /// Restores the shared materials, and applies the effects that are still on again.
    void ResumeSharedMaterials();

    /// Calls `change` with a clone of each renderer's first material, which only this figure uses. Does nothing before the first
    /// choice of materials, as that would discard the clones.
    template <class F>
    void ForEachClonedMaterial(F change) const {
        if (materialQuality < 0) return;
        for (const RenderItem& item : renderList)
            if (const Ref<Material> material = MaterialMgr::Instance().GetClonedMaterial(item.renderer)) change(*material);
    }

    /// Replaces the figure by a still copy of its pose. Returns false if a part of it is missing.
    bool TryCreateGhost();
    void ClearGhost();

    /// Resets everything before the figure returns to the pool.
    void Clear();
    void DebugLog() const;

    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;
    void OnDestroyed() override;

    /// The number of enabled figures that the main camera has not seen yet.
    static int GetTotalWaitPlaneTestCount() { return totalWaitPlaneTestCount; }

private:
    void AcquireItems();
    void ReleaseItems(const std::vector<RenderItem>& items) const;
    static const Ref<Material>& Choose(const RenderItem& item, int quality);
    void UpdateSharedMaterial();
    void ChooseMaterials();
    void EnableMaterials();
    void ApplyEffects();
    void ApplyRenderQueue();
    void ApplyPostEffects();
    void ApplyGray();
    void ApplyMultiColor();

    void TestVisibility();
    void OnPassPlaneTest();
    void UpdateAttachVisible();

    template <class Effect>
    Effect& GetRenderEffect();
    void UpdateAllRenderEffects();
    ActorAnimController* GetAnimController();

    std::vector<Ref<Material>> orignalMaterialSet;    // the chosen materials, even while the override hides them
    std::vector<Ref<Material>> materialEnabledMap;    // those that `materialAttach` was told to load
    int materialQuality = -1;                         // -1: not chosen yet
    bool isDisableAllAttachEffect = false;
    int effectQualityLevel = -1;
    bool isGray = false, isHdTexture = false, isMultiColor = false;
    Color multiColor{1, 1, 1, 1};
    Ref<Material> overrideMaterial;
    int renderQueue = 0;    // 0: that of the materials
    bool postEffectIsEnable = false;
    int postEffectType = 0;
    Vector4 postEffectParam{0, 0, 0, 0};
    bool isNeedCalcMatRenderering = false, isNeedCalcMeshRenderering = false;
    int meshLodLevel = -1;    // -1: not chosen yet
    int materialLodLevel = 0;
    bool isUseLodCulling = false;
    int lodLevelBias = 0;
    std::uint32_t knownReasons = 0;    // one bit for each reason passed to `SetRenderingValue`
    bool isMainRole = false;

    static int totalWaitPlaneTestCount;
    PlaneTest planeTest{totalWaitPlaneTestCount};
    bool isPassPlaneTest = false, ignorePlaneTest = false;

    bool hasMaterials = false;    // has taken references to shared materials
    std::vector<std::unique_ptr<IActorRenderEffect>> rendEffects;
    struct Ghost {
        Ref<SkinnedMeshRenderer> source;
        Ref<ActorGhost> ghost;
    };
    std::vector<Ghost> ghostDic;
    Ref<ActorAnimController> m_actorAnimController;
};

}    // namespace client
