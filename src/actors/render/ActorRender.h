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

/// The look of a figure, or of a part that it wears. It stands at the root of the template and lists the renderers; scripts
/// drive it:
///     figure:SetIsCastShadow(true)
///     figure:PlayFadeEffect(true, 0.5, function() print("He is here") end)
///     figure:Clear()    -- before he goes back to the pool
/// Nothing is fetched until the main camera has seen the figure, and nothing is drawn until all of it is there. Each reason
/// to hide it has a bit of its own in `RendererVisibles`.
class ActorRender final : public Component, public IActorRender {
public:
    static void Describe();
    ActorRender();
    ~ActorRender() override;

    struct RenderItem {
        Ref<Renderer> renderer;
        // Found by their ids when the component is created.
        Ref<Material> highMaterial, uiMaterial;
        int highMaterialId = 0;
        int uiMaterialId = 0;          // inside the UI
        bool notCastShadow = false;    // stays off the layer of those that cast
    };
    std::vector<RenderItem> renderList;
    Ref<MaterialAttach> materialAttach;
    Ref<MeshAttach> meshAttach;
    std::vector<Ref<SceneObjectAttach>> allAttachEffects;

    /// From 0 to 3; only 3 is different: the materials and the layer for the UI.
    void SetMaterialQuality(int newQuality);
    int GetMaterialQuality() const { return materialQuality; }
    /// For all renderers; null for their own materials.
    void SetRenderOverrideMaterial(const Ref<Material>& material);
    void SetIsCastShadow(bool isCast);
    void SetIsDisableAllAttachEffects(bool isDisable, int newEffectQualityLevel);
    void SetIsHdTexture(bool isHd);
    /// 3000 and more for their own materials; less gives back the shared ones.
    void SetRenderQueue(int queue);

    // Of these, only the last one shows.
    void SetIsGray(bool newIsGray);
    void SetIsMultiColor(bool newIsMultiColor, Color newMultiColor);
    /// The bits of `OptimizeShaderKeywordAsset`.
    void SetPostEffect(bool isEnable, int newPostEffectType, Vector4 param);

    void SetIsMainRole(bool newIsMainRole);
    void SetAnimatorIsAlwaysAnimate(bool isAlwaysAnimate);
    /// It is fetched whether the main camera sees it or not.
    void SetIgnorePlaneTest(bool isIgnored);
    void SetUseMeshLODLevel(int level) override;
    void SetUseMaterialLODLevel(int level) override { materialLodLevel = level; }
    void SetIsUseLODCulling(bool useCulling, int lodLevelBias);

    /// Hides all renderers for a `RendererVisibles::RenderingReason`, or takes that reason away.
    void SetRenderingValue(bool isOff, int reason);
    void TrySetForceRenderingOff(bool isOff, int reason) { SetRenderingValue(isOff, reason); }
    void StartLoadAttachEffect();
    /// No renderer waits for a material or a mesh.
    bool IsMatAndMeshReady() const;

    const std::vector<RenderItem>& GetRenderList() const { return renderList; }
    void SetRenderList(const std::vector<RenderItem>& list);
    std::vector<Ref<Material>> GetMaterialsByQuality(int quality) const;
    std::vector<Ref<Renderer>> GetRenderers() const;    // with those that are gone
    std::vector<Ref<SkinnedMeshRenderer>> GetSkinnedMeshRenderers() const override;
    Attaches GetAttach() const override { return {meshAttach, materialAttach}; }
    SceneObject& GetSceneObject() const override { return owner; }
    Vector3 GetBoundExtents() const override;

    /// See `ActorAnimController::PreActiveClip`. Without an animation the callback runs at once.
    void PreActiveAnimationClip(const std::string& clipNames, bool isForceRenderingOff, const Callback<void()>& complete);

    void PlayDissolveEffect(const Ref<Texture>& texture);
    void PlayFadeEffect(bool isFadeIn, float seconds, const Callback<void()>& complete);
    void PlayBlinkEffect();
    void StopAllRenderEffects();
    /// The shared materials, with gray or whatever else the figure has.
    void ResumeSharedMaterials();

    /// The first material of each renderer, as a clone that only this figure has. None under an override, which is not ours, nor
    /// before the first choice of materials, which would drop the clones.
    template <class F>
    void ForEachClonedMaterial(F change) const {
        if (overrideMaterial || materialQuality < 0) return;
        for (const RenderItem& item : renderList)
            if (const Ref<Material> material = MaterialMgr::Instance().GetClonedMaterial(item.renderer)) change(*material);
    }

    /// Leaves a still picture of the figure in its place. False when it is not all there.
    bool TryCreateGhost();
    void ClearGhost();

    /// As new, for the next who gets it from the pool.
    void Clear();
    void DebugLog() const;

    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;
    void OnDestroyed() override;

    /// Enabled ones that the main camera has not seen yet.
    static int GetTotalWaitPlaneTestCount() { return totalWaitPlaneTestCount; }

private:
    void TakeItems();
    void GiveBackItems(const std::vector<RenderItem>& items) const;
    static const Ref<Material>& Choose(const RenderItem& item, int quality);
    void UpdateSharedMaterial();
    void EnableMaterials();
    void ApplyPostEffects();
    void ApplyGray();
    void ApplyMultiColor();

    void LookWhetherSeen();
    void OnPassPlaneTest();
    void UpdateAttachVisible();

    template <class Effect>
    Effect& GetRenderEffect();
    void UpdateAllRenderEffects();
    ActorAnimController* GetAnimController();

    std::vector<Ref<Material>> orignalMaterialSet;    // those that the renderers show, or would without the override
    std::vector<Ref<Material>> materialEnabledMap;    // of these, what the attach has been told to fetch
    int materialQuality = -1;                         // not chosen yet
    bool isDisableAllAttachEffect = false;
    int effectQualityLevel = -1;
    bool isGray = false, isHdTexture = false, isMultiColor = false;
    Color multiColor{1, 1, 1, 1};
    Ref<Material> overrideMaterial;
    bool postEffectIsEnable = false;
    int postEffectType = 0;
    Vector4 postEffectParam{0, 0, 0, 0};
    bool isNeedCalcMatRenderering = false, isNeedCalcMeshRenderering = false;
    int meshLodLevel = -1;    // nobody has chosen one
    int materialLodLevel = 0;
    bool isMainRole = false;

    static int totalWaitPlaneTestCount;
    PlaneTest planeTest{totalWaitPlaneTestCount};
    bool isPassPlaneTest = false, ignorePlaneTest = false;

    bool hasMaterials = false;    // references of the database
    std::vector<std::unique_ptr<IActorRenderEffect>> rendEffects;
    struct Ghost {
        Ref<SkinnedMeshRenderer> source;
        Ref<ActorGhost> ghost;
    };
    std::vector<Ghost> ghostDic;
    Ref<ActorAnimController> m_actorAnimController;
};

}    // namespace client
