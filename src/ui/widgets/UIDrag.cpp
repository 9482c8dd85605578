/*
 * Moves an element with the pointer and puts it back afterwards. `OnBeginDrag` records place,
 * layer, sorting and raycasters before it changes them, `OnDrag` moves the element, and `End`
 * restores the records through `Resume` before it tells the listeners. The end of the drag and the
 * disabling of the element both lead to `End`. On the receiving side, `OnDrop` reads the data from
 * the `UIDrag` of the dragged object.
 */
#include "ui/widgets/UIDrag.h"

#include <algorithm>

#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"
#include "engine/ui/RectUtility.h"

namespace client {
namespace {

constexpr int topOrder = 999999;

}    // namespace

void UIDrag::Describe() {
    lua::DescribeCallback<DropCallBackAction>("UIDrag.DropCallBackAction");
    Description<UIDrag>("UIDrag")
        .Base<Component>()
        .Stored("isCanDrag", &UIDrag::isCanDrag)
        .Stored("isCanDrop", &UIDrag::isCanDrop)
        .Method("SetDragData", &UIDrag::SetDragData)
        .Method("GetDragData", &UIDrag::GetDragData)
        .Method("SetIsCanDrag", &UIDrag::SetIsCanDrag)
        .Method("SetIsCanDrop", &UIDrag::SetIsCanDrop)
        .Method("ListenBeginDragCallback", &UIDrag::ListenBeginDragCallback)
        .Method("UnListenBeginDragCallback", &UIDrag::UnListenBeginDragCallback)
        .Method("ListenEndDragCallback", &UIDrag::ListenEndDragCallback)
        .Method("UnListenEndDragCallback", &UIDrag::UnListenEndDragCallback)
        .Method("ListenDropCallback", &UIDrag::ListenDropCallback)
        .Method("UnListenDropCallback", &UIDrag::UnListenDropCallback)
        .Method("Resume", &UIDrag::Resume);
}

void UIDrag::OnBeginDrag(PointerEventData& eventData) {
    if (!isCanDrag) {
        PassOn(eventData);
        return;
    }
    // A second begin during a drag would record the dragged place and the top order as the ones to
    // return to.
    if (isDragging) return;
    isDragging = true;
    orginalPos = GetTransform().GetPosition();
    if (const auto* rect = As<RectTransform>(&GetTransform())) {
        orginalAnchoredPos = rect->GetAnchoredPosition();
        orginalAnchorMin = rect->GetAnchorMin();
        orginalAnchorMax = rect->GetAnchorMax();
    }
    orginalParent = owner.GetParent();
    ownCanvas = owner.GetComponent<Canvas>();
    if (ownCanvas) {
        wasOverridingSorting = ownCanvas->IsOverridingSorting();
        oldSortingOrder = ownCanvas->GetSortingOrder();
    } else {
        // Searched before the new canvas is added, so that the search can't come upon that one.
        const Canvas* above = Canvas::Find(owner);
        canvas = owner.AddComponent<Canvas>();
        // Cameras select canvases by layer, and the layer of this object did not matter before.
        oldLayer = owner.GetLayer();
        if (above) owner.SetLayer(above->owner.GetLayer());
    }
    if (Canvas* top = ownCanvas ? ownCanvas.Get() : canvas.Get()) {
        top->SetOverrideSorting(true);
        top->SetSortingOrder(topOrder);
    }
    // Otherwise the pointer would hit the element itself, and never what is below it.
    for (GraphicRaycaster* raycaster : owner.GetComponentsInChildren<GraphicRaycaster>(true)) {
        // Only raycasters that were on are remembered, so `Resume` doesn't switch on those that
        // were off before the drag.
        if (raycaster->IsEnabled()) raycasters.emplace_back(raycaster);
        raycaster->SetEnabled(false);
    }
    // The callbacks run once everything is recorded and changed, so one that calls `Resume` or
    // disables the element finds all that must be put back.
    beginDragCallback();
    Log::Info("OnBeginDrag");
}

void UIDrag::PassOn(PointerEventData& eventData) {
    // A `UIDrag` counts only if it can be dragged itself, although it is a `DragHandler` as well.
    // Thus a row of locked elements is passed over until something above takes the drag.
    const auto takesDrags = [](Component* component) {
        const auto* drag = As<UIDrag>(component);
        return component->IsActiveAndEnabled() && (drag ? drag->isCanDrag : As<DragHandler>(component) != nullptr);
    };
    SceneObject* taker = &owner;
    while (taker && std::ranges::none_of(taker->GetComponents(), takesDrags)) taker = taker->GetParent();
    // The search begins at this object. If another component on it takes drags, the event is left
    // as it is.
    if (!taker || taker == &owner) return;
    // From here on the event names the taker as the dragged object. `OnDrop` ignores such a drag
    // unless the taker has a `UIDrag`.
    eventData.pointerDrag = taker;
    // A list that still glides stops first.
    Execute(eventData.pointerDrag.Get(), eventData, &InitializePotentialDragHandler::OnInitializePotentialDrag);
    Execute(eventData.pointerDrag.Get(), eventData, &BeginDragHandler::OnBeginDrag);
}

void UIDrag::OnDrag(PointerEventData& eventData) {
    const auto* rect = As<RectTransform>(&GetTransform());
    const Camera* camera = eventData.pointerPressRaycast.camera.Get();
    Vector3 place;
    if (!isCanDrag || !isDragging || !rect || !ScreenPointToWorldPointInRectangle(*rect, eventData.position, camera, place))
        return;
    if (IsFinite(place)) GetTransform().SetPosition(place);
}

void UIDrag::OnEndDrag(PointerEventData&) { End(); }
void UIDrag::OnDisabled() { End(); }

void UIDrag::End() {
    // Even if `isCanDrag` has become false during the drag.
    if (!std::exchange(isDragging, false)) return;
    Resume();
    endDragCallback();
    Log::Info("OnEndDrag");
}

void UIDrag::Resume() {
    // Empty until the first drag, so an early call of `Resume` moves nothing. The value is kept
    // afterwards: a later call returns the element to where its last drag began.
    if (orginalPos) {
        GetTransform().SetPosition(*orginalPos);
        // Its place in the world has changed if the phone was turned. A callback may also have given it another parent or other
        // anchors.
        auto* rect = As<RectTransform>(&GetTransform());
        if (rect && owner.GetParent() == orginalParent && rect->GetAnchorMin() == orginalAnchorMin &&
            rect->GetAnchorMax() == orginalAnchorMax)
            rect->SetAnchoredPosition(orginalAnchoredPos);
    }
    // `canvas` is set only if the drag added one, which is also the only case that changed the
    // layer. It must be tested before the next line empties it.
    if (canvas) owner.SetLayer(oldLayer);
    DestroyNow(std::exchange(canvas, nullptr));    // at once, or the element would not be drawn in this frame
    // Emptied here, so that a second `Resume` doesn't overwrite sorting that was set after the
    // first.
    if (const Ref<Canvas> own = std::exchange(ownCanvas, nullptr)) {
        own->SetSortingOrder(oldSortingOrder);
        own->SetOverrideSorting(wasOverridingSorting);
    }
    for (const Ref<GraphicRaycaster>& raycaster : std::exchange(raycasters, {}))
        if (raycaster) raycaster->SetEnabled(true);
}

void UIDrag::OnDrop(PointerEventData& eventData) {
    const Ref<SceneObject> dragged = eventData.pointerDrag;
    const UIDrag* drag = dragged ? dragged->GetComponent<UIDrag>() : nullptr;
    if (!isCanDrop || !drag) return;
    // A reference of its own, so the listeners still get the same value if one of them calls
    // `SetDragData` on the dragged element.
    dropCallback(lua::Reference(drag->dragData), dragged.Get());
    Log::Info("OnDrop");
}

}    // namespace client
