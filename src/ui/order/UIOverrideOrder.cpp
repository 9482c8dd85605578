#include "ui/order/UIOverrideOrder.h"

#include "engine/object/Describe.h"
#include "engine/ui/events/BaseRaycaster.h"
#include "ui/order/OverrideOrderGroupMgr.h"

namespace client {

void UIOverrideOrder::Describe() {
    Description<UIOverrideOrder>("UIOverrideOrder")
        .Base<UIBehaviour>()
        .Needs<Canvas>()
        .Needs<GraphicRaycaster>()
        .Field("isSupportClip", &UIOverrideOrder::isSupportClip, &UIOverrideOrder::SetIsSupportClip)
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
    UpdateClipping();
}

void UIOverrideOrder::OnDestroyed() {
    OverrideOrderGroupMgr::Instance().RemoveFromGroup(groupCanvas.Get(), *this);
    groupCanvas = nullptr;
}

void UIOverrideOrder::OnParentChanged() {
    ResetRootCanvas();
    OverrideOrderGroupMgr::Instance().SetGroupCanvasDirty(groupCanvas.Get());
}

void UIOverrideOrder::ResetRootCanvas() {
    OverrideOrderGroupMgr::Instance().RemoveFromGroup(groupCanvas.Get(), *this);
    groupCanvas = OverrideOrderGroupMgr::Instance().AddToGroup(*this);
}

void UIOverrideOrder::SetIsSupportClip(bool newIsSupportClip) {
    isSupportClip = newIsSupportClip;
    UpdateClipping();
}

void UIOverrideOrder::UpdateClipping() {
    if (auto* canvas = owner.GetComponent<Canvas>()) canvas->SetClippedFromAbove(isSupportClip && IsActiveAndEnabled());
}

}    // namespace client
