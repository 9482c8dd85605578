#include "ui/order/UI3DModel.h"

#include <algorithm>
#include <limits>
#include <optional>

#include "actors/animation/ActorAnimController.h"
#include "actors/render/ActorRender.h"
#include "assets/pools/materials/MaterialMgr.h"
#include "core/FrameOrder.h"
#include "core/util/GameLayers.h"
#include "engine/base/ListPool.h"
#include "engine/object/Describe.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/particles/ParticleSystemRenderer.h"
#include "engine/particles/TrailRenderer.h"
#include "engine/ui/canvas/CanvasScaler.h"
#include "render/optimize/OptimizeShaderKeywordAsset.h"
#include "render/optimize/SRPEffect.h"
#include "render/optimize/particles/MeshParticleRenderer.h"
#include "ui/order/OverrideOrderGroupMgr.h"
#include "ui/order/ScreenClip.h"

namespace client {
namespace {

constexpr int transparentQueue = 3000;    // cameras of screens only draw from this queue on, where renderers are sorted by order
constexpr int particlesBehind = 60000;    // added to the order of particles, so that they are drawn after all models
const PropertyId clipRectProperty = "_ClipRect";

bool IsUntouched(const Renderer& renderer) { return renderer.owner.GetLayer() == GameLayers::UI3DTerrain; }

}    // namespace

void UI3DModel::Describe() {
    Description<UI3DModel>("UI3DModel")
        .Base<UIBehaviour>()
        .FrameOrder(frameOrder::figureStage)
        .Stored("isSupportClip", &UI3DModel::isSupportClip)
        .Variable("OnDisableCall", &UI3DModel::OnDisableCall)
        .Method("GetTarget", &UI3DModel::GetTarget)
        .Method("SetIsGrey", &UI3DModel::SetIsGrey)
        .Method("SetIsSupportClip", &UI3DModel::SetIsSupportClip)
        .Method("OnAddSceneObject", &UI3DModel::OnAddSceneObject)
        .Method("OnRemoveSceneObject", &UI3DModel::OnRemoveSceneObject);
}

SceneObject* UI3DModel::GetTarget() { return owner.IsDestroying() ? nullptr : &owner; }

// ---- Lifecycle -------------------------------------------------------------------------------------------------

void UI3DModel::OnCreated() { rootCamera = FindScreenCamera(owner); }

void UI3DModel::OnEnabled() {
    Clear();
    ResetRootCanvas();
    RefreshRendersInSceneObject(owner);
    RefreshAttachObjectInSceneObject(owner);
    OverrideOrderGroupMgr::Instance().SetGroupCanvasDirty(groupCanvas.Get());
    TryAddClip();
    const auto call = OnDisableCall;    // a copy: the callback may replace it
    if (call) call(true);
}

void UI3DModel::OnDisabled() {
    Clear();
    TryRemoveClip();
    const auto call = OnDisableCall;
    if (call) call(false);
}

void UI3DModel::OnDestroyed() { OnDisableCall = {}; }

void UI3DModel::OnParentChanged() {
    if (!IsActiveAndEnabled()) return;    // it tracks nothing while disabled
    ResetRootCanvas();
    OverrideOrderGroupMgr::Instance().SetGroupCanvasDirty(groupCanvas.Get());
    TryAddClip();
}

void UI3DModel::Clear() {
    TryRemoveInvalidRenders();
    TryRemoveInvalidSceneObjectAttach();
    StopTracking([](const SceneObjectAttach&) { return true; });
    sceneObjectAttaches.clear();
    RestoreOptimization([](const SRPEffect&) { return true; });
    for (const OrderedRenderer& item : renderOrignalOrderDic)
        if (item.renderer) GiveBack(item);
    renderOrignalOrderDic.clear();
    LeaveGroup();
    isGray = false;
    curClipRect = Vector4(0.0f);
}

void UI3DModel::LeaveGroup() {
    OverrideOrderGroupMgr::Instance().RemoveFromGroup(groupCanvas.Get(), *this);
    groupCanvas = nullptr;
    clearZDepthCanvas = nullptr;
    rootCanvasTransform = nullptr;
}

void UI3DModel::ResetRootCanvas() {
    LeaveGroup();
    groupCanvas = OverrideOrderGroupMgr::Instance().AddToGroup(*this);
    if (const auto* scaler = owner.GetComponentInParents<CanvasScaler>(true)) rootCanvasTransform = &scaler->GetTransform();
}

// ---- Tracked models --------------------------------------------------------------------------------------------

void UI3DModel::OnAddSceneObject(SceneObject* targetObj) {
    if (!targetObj) return;
    RefreshRendersInSceneObject(*targetObj);
    RefreshAttachObjectInSceneObject(*targetObj);
    OverrideOrderGroupMgr::Instance().SetGroupCanvasDirty(groupCanvas.Get());
    if (auto* animation = targetObj->GetComponent<ActorAnimController>()) animation->SetIsInUI(true);
    if (auto* actor = targetObj->GetComponent<ActorRender>()) actor->StartLoadAttachEffect();
}

void UI3DModel::OnRemoveSceneObject(SceneObject* targetObj) {
    if (!targetObj) return;
    std::erase_if(renderOrignalOrderDic, [&](const OrderedRenderer& item) {
        if (!item.renderer || !item.renderer->owner.IsChildOf(*targetObj)) return false;
        GiveBack(item);
        return true;
    });
    StopTracking([&](const SceneObjectAttach& attach) { return attach.owner.IsChildOf(*targetObj); });
    if (auto* animation = targetObj->GetComponent<ActorAnimController>()) animation->SetIsInUI(false);
    RestoreOptimization([&](const SRPEffect& effect) { return effect.owner.IsChildOf(*targetObj); });
}

void UI3DModel::RefreshRendersInSceneObject(SceneObject& object) {
    // The group assigns orders in the next frame. Until then, a new renderer gets the highest order of the others. With its own
    // order it would be drawn before the window, which would hide its colours, but not its depth.
    std::optional<int> front;
    for (const OrderedRenderer& item : renderOrignalOrderDic)
        if (item.renderer) front = std::max(front.value_or(item.renderer->sortingOrder), item.renderer->sortingOrder);
    for (Renderer* renderer : object.GetComponentsInChildren<Renderer>(true)) {
        SetUI3DLayer(*renderer);
        if (!FindItem(*renderer)) {
            renderOrignalOrderDic.push_back({renderer, renderer->sortingOrder});
            renderer->sortingOrder = front.value_or(renderer->sortingOrder);
        }
        RefreshCloneMaterialsInRender(renderer);
    }
    for (SRPEffect* effect : object.GetComponentsInChildren<SRPEffect>(true)) DisableOptimization(*effect);
}

OrderedRenderer* UI3DModel::FindItem(const Renderer& renderer) {
    const auto item = std::find_if(renderOrignalOrderDic.begin(), renderOrignalOrderDic.end(),
                                   [&](const OrderedRenderer& known) { return known.renderer.Get() == &renderer; });
    return item == renderOrignalOrderDic.end() ? nullptr : &*item;
}

void UI3DModel::SetUI3DLayer(Renderer& renderer) {
    if (IsUntouched(renderer)) return;
    const bool isEffect = As<ParticleSystemRenderer>(&renderer) || As<TrailRenderer>(&renderer) ||
                          renderer.owner.GetComponent<MeshParticleRenderer>();
    renderer.owner.SetLayer(isEffect ? GameLayers::UI3DEffect : GameLayers::UI3D);
}

void UI3DModel::RevertLayer(Renderer& renderer) {
    if (!IsUntouched(renderer)) renderer.owner.SetLayer(GameLayers::Default);
}

/// Restores the renderer's original state. This includes its order, or the next screen would mistake this screen's order for
/// the original.
void UI3DModel::GiveBack(const OrderedRenderer& item) {
    ResumeMaterialsKeywordsAndRenderQueue(item.renderer);
    UI3DModel* next = item.renderer->owner.GetComponentInParents<UI3DModel>(true);
    if (OrderedRenderer* taken = next && next != this ? next->FindItem(*item.renderer) : nullptr) {
        // It already belongs to another `UI3DModel`.
        taken->order = item.order;
        next->RefreshCloneMaterialsInRender(item.renderer);
        return;
    }
    RevertLayer(*item.renderer);
    item.renderer->sortingOrder = item.order;
}

void UI3DModel::TryRemoveInvalidRenders() {
    std::erase_if(renderOrignalOrderDic, [&](const OrderedRenderer& item) {
        if (!item.renderer || item.renderer->owner.GetComponentInParents<UI3DModel>(true) == this) return false;
        GiveBack(item);
        return true;
    });
}

void UI3DModel::TryRemoveInvalidSceneObjectAttach() {
    RestoreOptimization([&](const SRPEffect& effect) { return effect.owner.GetComponentInParents<UI3DModel>(true) != this; });
    StopTracking([&](const SceneObjectAttach& attach) { return attach.owner.GetComponentInParents<UI3DModel>() != this; });
}

template <class Leaves>
void UI3DModel::StopTracking(Leaves leaves) {
    auto gone = ListPool<TrackedAttach>::Get();
    std::erase_if(sceneObjectAttaches, [&](const TrackedAttach& tracked) {
        if (!tracked.attach) return true;
        if (!leaves(*tracked.attach)) return false;
        gone.push_back(tracked);
        return true;
    });
    if (isNeedCalcGoAttachRenderering) ShowAttaches(gone);
}

/// Shows attachments again. Their effects may load within the call, which may run any callback.
void UI3DModel::ShowAttaches(const std::vector<TrackedAttach>& attaches) {
    for (const TrackedAttach& tracked : attaches)
        if (tracked.attach) tracked.attach->SetIsForceRenderingOff(false);
}

// ---- Effects of figures ----------------------------------------------------------------------------------------

void UI3DModel::RefreshAttachObjectInSceneObject(SceneObject& object) {
    isNeedCalcGoAttachRenderering = true;
    for (SceneObjectAttach* attach : object.GetComponentsInChildren<SceneObjectAttach>(true)) {
        attach->SetIsForceRenderingOff(true);
        const auto isSame = [&](const TrackedAttach& known) { return known.attach == attach; };
        if (std::none_of(sceneObjectAttaches.begin(), sceneObjectAttaches.end(), isSame)) sceneObjectAttaches.push_back({attach});
    }
}

void UI3DModel::OnFrame() {
    UpdateGoAttachVisiblility();
    TryRemoveInvalidRenders();
    TryRemoveInvalidSceneObjectAttach();
    CheckAttacheObject();
    // The materials of a figure change while it is shown, for example with the quality level or with its clothes. An effect on the
    // figure may already have cloned the new ones.
    for (const OrderedRenderer& item : renderOrignalOrderDic) {
        if (!item.renderer || !item.renderer->GetMaterial()) continue;
        const bool isNew = !MaterialMgr::Instance().TryGetClonedMaterials(item.renderer);
        if (isNew || item.renderer->GetMaterial()->GetRenderQueue() < transparentQueue)
            RefreshCloneMaterialsInRender(item.renderer);
    }
}

void UI3DModel::UpdateGoAttachVisiblility() {
    if (!isNeedCalcGoAttachRenderering || sceneObjectAttaches.empty()) return;
    for (const OrderedRenderer& item : renderOrignalOrderDic)
        if (item.renderer && item.renderer->isForcedOff && item.renderer->owner.IsActive()) return;
    isNeedCalcGoAttachRenderering = false;
    ShowAttaches(ListPool<TrackedAttach>::CopyOf(sceneObjectAttaches));
}

/// Adds effects that have been loaded. A figure that is switched off and on loads its effects again.
void UI3DModel::CheckAttacheObject() {
    for (TrackedAttach& tracked : sceneObjectAttaches) {
        if (!tracked.attach || !tracked.attach->AttachIsLoaded()) continue;
        const int count = tracked.attach->CountEffects();
        if (std::exchange(tracked.effectCount, count) == count) continue;
        RefreshRendersInSceneObject(tracked.attach->owner);
        OverrideOrderGroupMgr::Instance().SetGroupCanvasDirty(groupCanvas.Get());
    }
}

/// Switches off the optimization that leaves out small and distant parts of an effect in the world.
void UI3DModel::DisableOptimization(SRPEffect& effect) {
    effect.DisableOptimizeInUI();
    if (std::find(unoptimizedEffects.begin(), unoptimizedEffects.end(), &effect) == unoptimizedEffects.end())
        unoptimizedEffects.emplace_back(&effect);
}

template <class Leaves>
void UI3DModel::RestoreOptimization(Leaves leaves) {
    std::erase_if(unoptimizedEffects, [&](const Ref<SRPEffect>& effect) {
        if (!effect) return true;
        if (!leaves(*effect)) return false;
        const UI3DModel* next = effect->owner.GetComponentInParents<UI3DModel>(true);
        const bool isOnAnotherStage =
            next && next != this &&
            std::find(next->unoptimizedEffects.begin(), next->unoptimizedEffects.end(), effect) != next->unoptimizedEffects.end();
        if (!isOnAnotherStage) effect->ResumeOptimizeInUI();
        return true;
    });
}

// ---- Materials -------------------------------------------------------------------------------------------------

void UI3DModel::SetIsGrey(bool newIsGray) {
    if (std::exchange(isGray, newIsGray) == newIsGray) return;
    for (const OrderedRenderer& item : renderOrignalOrderDic) RefreshCloneMaterialsInRender(item.renderer);
}

void UI3DModel::RefreshCloneMaterialsInRender(const Ref<Renderer>& renderer) const {
    if (!renderer || !renderer->GetMaterial() || IsUntouched(*renderer)) return;
    MaterialMgr& materials = MaterialMgr::Instance();
    const bool isFine = renderer->GetMaterial()->GetRenderQueue() >= transparentQueue && !IsClipped() && !isGray;
    if (isFine && !materials.TryGetClonedMaterials(renderer)) return;
    for (const Ref<Material>& material : materials.GetClonedMaterials(renderer)) RefreshCloneMaterial(material.Get());
}

void UI3DModel::RefreshCloneMaterial(Material* material) const {
    if (!material) return;
    using Effects = OptimizeShaderKeywordAsset;
    material->SetRenderQueue(transparentQueue);
    if (isSupportClip) {
        if (IsClipped()) {
            Effects::EnableKeyword(material, "Mask_ClipRect", true);
            material->properties.SetVector(clipRectProperty, curClipRect);
        } else {
            Effects::DisableKeyword(material, "Mask_ClipRect");
        }
    }
    if (isGray)
        Effects::EnableKeyword(material, "NormalGray", !IsClipped());    // keeps the keyword for clipping
    else
        Effects::DisableKeyword(material, "NormalGray");
}

void UI3DModel::ResumeMaterialsKeywordsAndRenderQueue(const Ref<Renderer>& renderer) {
    const MaterialMgr::Materials* clones = MaterialMgr::Instance().TryGetClonedMaterials(renderer);
    const MaterialMgr::Materials* shared = MaterialMgr::Instance().TryGetSharedMaterials(renderer);
    if (!clones || !shared || clones->size() != shared->size()) return;
    for (std::size_t i = 0; i < clones->size(); ++i) {
        Material* clone = (*clones)[i].Get();
        const Material* original = (*shared)[i].Get();
        if (!clone || !original) continue;
        clone->SetRenderQueue(original->GetRenderQueue());
        OptimizeShaderKeywordAsset::DisablePostEffect(clone);
    }
}

// ---- Sorting orders --------------------------------------------------------------------------------------------

void UI3DModel::SetOverrideOrder(int order, int, int maxOrder, int& incOrder) {
    incOrder = 0;
    auto items = ListPool<OrderedRenderer>::Get();
    for (const OrderedRenderer& item : renderOrignalOrderDic) {
        const bool isParticles = item.renderer && item.renderer->owner.GetComponent<ParticleSystem>();
        const int own = std::min(item.order, std::numeric_limits<int>::max() - particlesBehind);
        items.push_back({item.renderer, isParticles ? own + particlesBehind : own});
    }
    if (items.empty()) return;
    std::stable_sort(items.begin(), items.end(),
                     [](const OrderedRenderer& a, const OrderedRenderer& b) { return a.order < b.order; });
    incOrder = SpreadOrders(items, order, maxOrder);
    RefreshClearZDepthOrder();
}

void UI3DModel::RefreshClearZDepthOrder() {
    if (!groupCanvas) return;
    const std::vector<SceneObject*>& children = groupCanvas->owner.GetChildren();
    const auto clearing =
        std::find_if(children.begin(), children.end(), [](const SceneObject* child) { return child->name == "UIClearZDepth"; });
    if (clearing != children.end()) {
        SceneObject& object = **clearing;
        clearZDepthCanvas = object.GetComponent<Canvas>();
        object.SetActive(true);    // may run any callback
    }
    if (!clearZDepthCanvas || !groupCanvas) return;
    clearZDepthCanvas->SetOverrideSorting(true);
    clearZDepthCanvas->SetSortingOrder(OverrideOrderGroupMgr::Instance().FindTopOrder(*groupCanvas));
}

// ---- Clipping --------------------------------------------------------------------------------------------------

void UI3DModel::SetIsSupportClip(bool newIsSupportClip) {
    if (isSupportClip == newIsSupportClip) return;
    if (!newIsSupportClip) {
        clip.End();
        ChangeClipRect(Vector4(0.0f));    // before `isSupportClip` changes, or the models would stay clipped
    }
    isSupportClip = newIsSupportClip;
    if (IsActiveAndEnabled()) TryAddClip();
}

void UI3DModel::TryAddClip() {
    if (isSupportClip && !clip.Begin(*this)) SetClipRect({}, false);
}

void UI3DModel::TryRemoveClip() {
    clip.End();
    curClipRect = Vector4(0.0f);
}

void UI3DModel::RecalculateClipping() {
    if (IsActiveAndEnabled()) TryAddClip();
}

void UI3DModel::SetClipRect(const Rectangle& rect, bool isValid) {
    if (!isSupportClip || !rootCanvasTransform) return;
    if (!rootCamera) rootCamera = FindScreenCamera(owner);    // a screen may get its camera late
    if (rootCamera) ChangeClipRect(isValid ? ToScreenClip(rect, *rootCanvasTransform, *rootCamera) : Vector4(0.0f));
}

void UI3DModel::ChangeClipRect(Vector4 newClipRect) {
    const Vector4 way = newClipRect - curClipRect;
    if (glm::dot(way, way) <= 1e-10f) return;
    curClipRect = newClipRect;
    for (const OrderedRenderer& item : renderOrignalOrderDic) RefreshCloneMaterialsInRender(item.renderer);
}

}    // namespace client
