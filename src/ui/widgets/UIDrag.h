#pragma once

#include <optional>

#include "core/Client.h"
#include "engine/base/Callback.h"
#include "engine/lua/Function.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/events/BaseRaycaster.h"
#include "engine/ui/events/EventHandlers.h"

namespace client {

/// An element that players drag to another one, and that goes back to its place when they let go:
///     icon:SetDragData(thing)
///     slot:SetIsCanDrop(true)
///     slot:ListenDropCallback(function(thing, icon) Keep(thing) end)
/// While it is dragged it is drawn on top, and pointer events reach what is below it. If it can't be dragged, a drag that begins
/// on it scrolls the list around it.
class UIDrag final : public Component, public BeginDragHandler, public DragHandler, public EndDragHandler, public DropHandler {
public:
    using DropCallBackAction = Callback<void(const lua::Reference& dragData, SceneObject* dragGo), struct DropCallBackActionTag>;
    using DragCallback = Callback<void()>;

    static void Describe();

    /// An arbitrary script value, passed to the drop callbacks of the element that it is dropped on.
    void SetDragData(const lua::Reference& data) { dragData = data; }
    const lua::Reference& GetDragData() const { return dragData; }
    void SetIsCanDrag(bool value) { isCanDrag = value; }
    void SetIsCanDrop(bool value) { isCanDrop = value; }

    void ListenBeginDragCallback(const DragCallback& callback) { beginDragCallback += callback; }
    void UnListenBeginDragCallback(const DragCallback& callback) { beginDragCallback -= callback; }
    void ListenEndDragCallback(const DragCallback& callback) { endDragCallback += callback; }
    void UnListenEndDragCallback(const DragCallback& callback) { endDragCallback -= callback; }
    void ListenDropCallback(const DropCallBackAction& callback) { dropCallback += callback; }
    void UnListenDropCallback(const DropCallBackAction& callback) { dropCallback -= callback; }

    /// Returns to the place, layer and order from before the drag.
    void Resume();

    void OnDrag(PointerEventData& eventData) override;
    void OnBeginDrag(PointerEventData& eventData) override;
    void OnEndDrag(PointerEventData& eventData) override;
    /// Called when another element is dropped on this one.
    void OnDrop(PointerEventData& eventData) override;
    /// Ends the drag, because an inactive element gets no `OnEndDrag`.
    void OnDisabled() override;

private:
    void End();
    /// Lets the nearest object above that takes drags have this one, such as the list around an empty slot.
    void PassOn(PointerEventData& eventData);

    bool isCanDrag = false, isCanDrop = false;
    lua::Reference dragData;
    DragCallback beginDragCallback, endDragCallback;
    DropCallBackAction dropCallback;
    // From when the last drag began.
    std::optional<Vector3> orginalPos;    // in the world
    Vector2 orginalAnchoredPos{0.0f}, orginalAnchorMin{0.0f}, orginalAnchorMax{0.0f};
    Ref<SceneObject> orginalParent;

    bool isDragging = false;
    Ref<Canvas> canvas;    // added for the time of a drag
    int oldLayer = 0;      // from before the drag
    // The object's own canvas, if it has one, and its settings before the drag.
    Ref<Canvas> ownCanvas;
    bool wasOverridingSorting = false;
    int oldSortingOrder = 0;
    std::vector<Ref<GraphicRaycaster>> raycasters;    // of the object and its children, switched off for the time of a drag
};

}    // namespace client
