#pragma once

#include <optional>

#include "core/Client.h"
#include "engine/base/Callback.h"
#include "engine/lua/Function.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/events/EventHandlers.h"

namespace client {

/// An element that players drag to another one, and that goes back to its place when they let go:
///     icon:SetDragData(thing)
///     slot:SetIsCanDrop(true)
///     slot:ListenDropCallback(function(thing, icon) Keep(thing) end)
/// While it is dragged it lies over everything, and pointers see what is below it.
class UIDrag final : public Component, public BeginDragHandler, public DragHandler, public EndDragHandler, public DropHandler {
public:
    using DropCallBackAction = Callback<void(const lua::Reference& dragData, SceneObject* dragGo), struct DropCallBackActionTag>;
    using DragCallback = Callback<void()>;

    static void Describe();

    /// Any value of the scripts: those who take the element get it.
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

    /// Back to where it was before the drag, and to its order.
    void Resume();

    void OnDrag(PointerEventData& eventData) override;
    void OnBeginDrag(PointerEventData& eventData) override;
    void OnEndDrag(PointerEventData& eventData) override;
    /// Something else was let go over it.
    void OnDrop(PointerEventData& eventData) override;
    /// Nobody hears of the end any more.
    void OnDisabled() override;

private:
    void End();

    bool isCanDrag = false, isCanDrop = false;
    lua::Reference dragData;
    DragCallback beginDragCallback, endDragCallback;
    DropCallBackAction dropCallback;
    std::optional<Vector3> orginalPos;    // in the world, when the last drag began

    bool isDragging = false;
    Ref<Canvas> canvas;    // for the time of a drag
    int oldLayer = 0;      // without it
    // That was there before, and how it was.
    Ref<Canvas> ownCanvas;
    bool wasOverridingSorting = false;
    int oldSortingOrder = 0;
};

}    // namespace client
