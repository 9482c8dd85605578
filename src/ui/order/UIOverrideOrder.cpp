#include "ui/order/UIOverrideOrder.h"

#include "engine/object/Describe.h"
#include "engine/ui/events/BaseRaycaster.h"
#include "engine/ui/graphics/MaskableGraphic.h"
#include "ui/order/OverrideOrderGroupMgr.h"

namespace client {

void UIOverrideOrder::Describe() {
    Description<UIOverrideOrder>("UIOverrideOrder")
        .Base<UIBehaviour>()
        .Needs<Canvas>()
        .Needs<GraphicRaycaster>()
        .Field("isSupportClip", &UIOverrideOrder::isSupportClip)
        .Method("GetTarget", &UIOverrideOrder::GetTarget);
}

SceneObject* UIOverrideOrder::GetTarget() { return owner.IsDestroying() ? nullptr : &owner; }

void UIOverrideOrder::SetOverrideOrder(int order, int, int maxOrder, int& incOrder) {
    incOrder = 0;
    Canvas* canvas = owner.GetComponent<Canvas>();
    if (!canvas) return;
    canvas->SetOverrideSorting(true);
    canvas->SetSortingOrder(std::min(order, maxOrder));
    incOrder = 1;
}

void UIOverrideOrder::OnEnabled() {
    // It may have moved in the tree while it was inactive, which is not reported.
    if (!groupCanvas || !owner.IsChildOf(groupCanvas->owner)) ResetRootCanvas();
    TryAddClip();
}

void UIOverrideOrder::OnDestroyed() {
    OverrideOrderGroupMgr::Instance().RemoveFromGroup(groupCanvas.Get(), *this);
    groupCanvas = nullptr;
}

void UIOverrideOrder::OnParentChanged() {
    ResetRootCanvas();
    OverrideOrderGroupMgr::Instance().SetGroupCanvasDirty(groupCanvas.Get());
    if (IsActiveAndEnabled()) TryAddClip();
}

void UIOverrideOrder::ResetRootCanvas() {
    OverrideOrderGroupMgr::Instance().RemoveFromGroup(groupCanvas.Get(), *this);
    groupCanvas = OverrideOrderGroupMgr::Instance().AddToGroup(*this);
}

void UIOverrideOrder::TryAddClip() {
    if (!isSupportClip) return;
    if (!clip.Begin(*this)) SetClipRect({}, false);
}

void UIOverrideOrder::TryRemoveClip() {
    SetClipRect({}, false);
    clip.End();
}

void UIOverrideOrder::RecalculateClipping() {
    if (IsActiveAndEnabled()) TryAddClip();
}

void UIOverrideOrder::OnCanvasChanged() {
    // Graphics lose their clip rectangle when their canvas gets an order of its own.
    if (isSupportClip && IsActiveAndEnabled()) clip.Renew(*this);
}

void UIOverrideOrder::SetClipRect(const Rectangle& rect, bool isValid) {
    if (!isSupportClip) return;
    for (MaskableGraphic* graphic : owner.GetComponentsInChildren<MaskableGraphic>())
        if (!RectMask2D::Find(graphic->owner)) graphic->SetClipRect(rect, isValid);    // below a mask, the mask sets it
}

}    // namespace client
