#include "ui/order/UIEffect.h"

#include <algorithm>

#include "assets/pools/materials/MaterialMgr.h"
#include "core/schedule/SRPTime.h"
#include "core/util/GameLayers.h"
#include "engine/base/Clock.h"
#include "engine/object/Describe.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/canvas/CanvasScaler.h"
#include "render/optimize/OptimizeShaderKeywordAsset.h"
#include "render/optimize/SRPEffect.h"
#include "ui/order/OverrideOrderGroupMgr.h"
#include "ui/order/ScreenClip.h"
#include "ui/order/UIOverrideOrder.h"

namespace client {
namespace {

const std::string clipKeyword = "Mask_ClipRect";
const PropertyId clipRectId = "_ClipRect", alphaId = "_AlphaMultiplier", depthTestId = "_ZTest";

/// Stencil settings of an effect without a mask.
const struct {
    PropertyId name;
    std::int32_t value;
} stencilProperties[] = {{"_StencilComp", static_cast<std::int32_t>(CompareFunction::Always)},
                         {"_Stencil", 0},
                         {"_StencilOp", static_cast<std::int32_t>(StencilOperation::Keep)},
                         {"_StencilWriteMask", 255},
                         {"_StencilReadMask", 255},
                         {"_ColorMask", 15}};

/// The outermost mask above an object. Its picture encloses those of all the others.
Mask* FindMask(const SceneObject& object) {
    const std::vector<Mask*> masks = Mask::FindAll(object);
    return masks.empty() ? nullptr : masks.back();
}

bool HasMaskedEffects(const Mask& mask) {
    const std::vector<UIEffect*> effects = mask.owner.GetComponentsInChildren<UIEffect>();
    return std::any_of(effects.begin(), effects.end(),
                       [](const UIEffect* effect) { return effect->IsSupportMask() && effect->IsActiveAndEnabled(); });
}

ClearMaskGraphic* FindClearMask(const Mask& mask) {
    // Direct children only: one further down belongs to another mask, on a canvas of its own.
    for (const SceneObject* child : mask.owner.GetChildren())
        if (auto* graphic = child->GetComponent<ClearMaskGraphic>(); graphic && !child->IsDestroying()) return graphic;
    return nullptr;
}

}    // namespace

void UIEffect::Describe() {
    Description<UIEffect>("UIEffect")
        .Base<MaskableGraphic>()
        .Field("IsIgnoreTimeScale", &UIEffect::IsIgnoreTimeScale)
        .Field("needOffZTest", &UIEffect::needOffZTest)
        .Field("orderOffset", &UIEffect::orderOffset)
        .Stored("isSupportMask", &UIEffect::isSupportMask)
        .Property("isSupportMask", &UIEffect::IsSupportMask)
        .Method("GetTarget", &UIEffect::GetTarget)
        .Method("SetClipRect", &UIEffect::SetClipRect)
        .Method("SetIsSupportMask", &UIEffect::SetIsSupportMask);
}

void UIEffect::OnCreated() {
    ResetRootCanvas();
    CollectRenderers();
    if (clipRect) SetClipRect(*clipRect, true);    // a script may have set it while the screen was hidden
    onCullStateChanged.AddListener([this](bool isCull) { CullChanged(isCull); });
}

void UIEffect::CollectRenderers() {
    const auto add = [&](Renderer& renderer) {
        renderer.owner.SetLayer(GameLayers::UIEffect1);
        renderDic.push_back({&renderer, renderer.sortingOrder});
    };
    if (auto* effect = owner.GetComponent<SRPEffect>()) {
        effect->assetMask = AssetMaskFlag::UI;
        if (effect->IsActive()) effect->DisableOptimizeInUI();    // enabled earlier, it uses the world's camera
        for (const SRPEffect::RenderCullingItem& item : effect->cullingRendererList) {
            if (item.renderer)
                add(*item.renderer);
            else
                Log::Info("SRPEffect renderer 丢失 {0}", owner.name);
        }
    } else {
        for (Renderer* renderer : owner.GetComponentsInChildren<Renderer>(true)) add(*renderer);
    }
    std::stable_sort(renderDic.begin(), renderDic.end(),
                     [](const OrderedRenderer& a, const OrderedRenderer& b) { return a.order < b.order; });
}

void UIEffect::ResetRootCanvas() {
    OverrideOrderGroupMgr::Instance().RemoveFromGroup(groupCanvas.Get(), *this);
    const auto* scaler = owner.GetComponentInParents<CanvasScaler>(true);
    rootCanvasTransform = scaler ? &scaler->GetTransform() : nullptr;
    groupCanvas = OverrideOrderGroupMgr::Instance().AddToGroup(*this);
    rootCamera = FindScreenCamera(owner);
}

void UIEffect::OnEnabled() {
    MaskableGraphic::OnEnabled();
    timeAtLastFrame = SRPTime::GetFrameTime();
    UpdateAlpha();
    TrySetZTestOff();
    TryAddClearMaskGraphic();
    ResetRootCanvas();
}

void UIEffect::OnDisabled() {
    MaskableGraphic::OnDisabled();
    TryRemoveClearMaskGraphic();
}

void UIEffect::OnDestroyed() {
    MaskableGraphic::OnDestroyed();
    OverrideOrderGroupMgr::Instance().RemoveFromGroup(groupCanvas.Get(), *this);
    groupCanvas = nullptr;
    rootCanvasTransform = nullptr;
}

void UIEffect::OnParentChanged() {
    MaskableGraphic::OnParentChanged();
    ResetRootCanvas();
    OverrideOrderGroupMgr::Instance().SetGroupCanvasDirty(groupCanvas.Get());
    if (!IsActiveAndEnabled()) return;
    UpdateAlpha();
    TryRemoveClearMaskGraphic();
    TryAddClearMaskGraphic();
}

void UIEffect::OnCanvasChanged() {
    MaskableGraphic::OnCanvasChanged();
    rootCamera = FindScreenCamera(owner);
    if (clipRect) SetClipRect(*clipRect, true);    // it may have been set before the camera
}

// Sorting orders

void UIEffect::SetOverrideOrder(int order, int /*orderInterval*/, int maxOrder, int& incOrder) {
    incOrder = SpreadOrders(renderDic, order, maxOrder, orderOffset);
}

// Materials

const std::vector<Ref<Material>>& UIEffect::GetCloneMaterials() {
    if (cloneMaterailList.empty())
        for (const OrderedRenderer& item : renderDic)
            cloneMaterailList.push_back(MaterialMgr::Instance().GetClonedMaterial(item.renderer));
    return cloneMaterailList;
}

void UIEffect::UpdateAlpha() {
    const float alpha = CanvasGroup::FindAlpha(owner);
    if (std::exchange(canvasGroupAlpha, alpha) == alpha) return;
    for (const Ref<Material>& clone : GetCloneMaterials())
        if (clone) clone->properties.SetFloat(alphaId, alpha);
}

void UIEffect::TrySetZTestOff() {
    if (!needOffZTest) return;
    for (const Ref<Material>& clone : GetCloneMaterials())
        if (clone) clone->properties.SetFloat(depthTestId, static_cast<float>(CompareFunction::Always));
}

void UIEffect::SetClipRect(const Rectangle& rect, bool isValid) {
    clipRect = isValid ? std::optional(rect) : std::nullopt;
    if (isValid && (!rootCamera || !rootCanvasTransform)) return;
    MaskableGraphic::SetClipRect(rect, isValid);
    ShowClip();
}

void UIEffect::ShowClip() {
    if (!clipRect) {
        if (!std::exchange(isCliped, false)) return;
        for (const Ref<Material>& clone : cloneMaterailList) OptimizeShaderKeywordAsset::DisableKeyword(clone.Get(), clipKeyword);
        return;
    }
    isCliped = true;
    const Vector4 pixels = ToScreenClip(*clipRect, *rootCanvasTransform, *rootCamera);
    for (const Ref<Material>& clone : GetCloneMaterials()) {
        if (!clone) continue;
        OptimizeShaderKeywordAsset::EnableKeyword(clone.Get(), clipKeyword, true);
        clone->properties.SetVector(clipRectId, pixels);
    }
}

// Particles

void UIEffect::CullChanged(bool isCull) {
    for (const ParticleSystem* system : owner.GetComponentsInChildren<ParticleSystem>())
        if (auto* renderer = system->owner.GetComponent<Renderer>()) renderer->SetEnabled(!isCull);
    for (const OrderedRenderer& item : renderDic)
        if (item.renderer) item.renderer->SetEnabled(!isCull);
}

void UIEffect::UpdateEffectInTimeScaleZero() {
    constexpr float standstill = 1e-6f;
    if (!IsIgnoreTimeScale) return;
    const float now = SRPTime::GetFrameTime(), deltaTime = now - std::exchange(timeAtLastFrame, now);
    if (std::abs(Clock::GetScale()) > standstill) return;
    if (particleSystems.empty())
        for (ParticleSystem* system : owner.GetComponentsInChildren<ParticleSystem>(true)) particleSystems.emplace_back(system);
    for (const Ref<ParticleSystem>& system : particleSystems) {
        if (!system || !system->IsPlaying()) continue;    // an ended system would start again
        system->Simulate(deltaTime);
        system->Play();
    }
}

// Masks mark the stencil buffer when their canvas is drawn. The effect is drawn later, and tests the mark like the images below
// the mask. So the mark has to stay until a `ClearMaskGraphic` behind the effect clears it.

void UIEffect::SetIsSupportMask(bool isSupport) {
    if (std::exchange(isSupportMask, isSupport) == isSupport) return;
    TryRemoveClearMaskGraphic();
    TryAddClearMaskGraphic();
    MarkMaterialDirty();
}

void UIEffect::TryAddClearMaskGraphic() {
    Mask* mask = isSupportMask && IsActiveAndEnabled() ? FindMask(owner) : nullptr;
    const Canvas* canvas = mask ? Canvas::Find(mask->owner) : nullptr;
    if (!canvas) return;
    if (const ClearMaskGraphic* known = FindClearMask(*mask)) {
        const std::vector<SceneObject*>& children = mask->owner.GetChildren();
        if (children.back() != &known->owner) known->owner.SetSiblingIndex(static_cast<int>(children.size()) - 1);
        return;    // the existing graphic is now drawn after this effect
    }
    SceneObject& object = SceneObject::Create("ClearMask", &mask->owner);
    object.SetLayer(canvas->owner.GetLayer());    // it gets a canvas of its own, and cameras select canvases by layer
    auto* rect = object.AddComponent<RectTransform>();
    rect->SetAnchors({0, 0}, {1, 1});
    rect->SetOffsets({0, 0}, {0, 0});
    clearMaskGraphic = object.AddComponent<ClearMaskGraphic>();
    object.AddComponent<UIOverrideOrder>();
}

void UIEffect::TryRemoveClearMaskGraphic() {
    const SceneObject* parent = clearMaskGraphic ? clearMaskGraphic->owner.GetParent() : nullptr;
    const Ref<Mask> mask = parent ? parent->GetComponent<Mask>() : nullptr;
    // If the whole window is hidden, keep the graphic: it is needed again when the window is shown.
    if (!mask || !parent->IsActive() || !mask->IsActiveAndEnabled() || HasMaskedEffects(*mask)) return;
    Destroy(&clearMaskGraphic->owner);
    clearMaskGraphic = nullptr;
    mask->SetEnabled(false);    // restarts the mask, which then clears its own stencil mark again
    if (mask) mask->SetEnabled(true);
}

void UIEffect::OnUpdateFinished() {
    const Ref<Material> masked = GetRenderer().GetMaterial();
    const std::vector<Mask*> masks = isSupportMask && masked ? Mask::FindAll(owner) : std::vector<Mask*>();
    for (Mask* mask : masks) mask->KeepMark();
    const bool hasMask = !masks.empty();
    if (!std::exchange(isMasked, hasMask) && !hasMask) return;
    for (const Ref<Material>& clone : GetCloneMaterials()) {
        if (!clone) {
            if (hasMask) Log::Error("特效丢失材质球{0}", owner.name);
            continue;
        }
        for (const auto& [name, standard] : stencilProperties)
            if (clone->HasProperty(name) && (!hasMask || masked->HasProperty(name)))
                clone->properties.SetInt(name, hasMask ? masked->GetInt(name) : standard);
    }
}

}    // namespace client
