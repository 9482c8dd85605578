#pragma once

#include <map>

#include "engine/ui/events/EventData.h"
#include "engine/ui/events/InputSource.h"

namespace engine {

class EventSystem;

/// Turns touches, mouse and keys into events for the UI. The `EventSystem` on its object calls it every frame.
class InputModule final : public UIBehaviour {
public:
    static void Describe();

    void Process(EventSystem& caller);

    /// Replaces the touches of `Input`; null restores them.
    Ref<InputSource> inputOverride;

    /// Called for each click of a pointer, before the clicked object gets it.
    static inline Callback<void(SceneObject* target)> trackClickAction;

    /// Whether there is any UI at a point of the screen.
    bool IsRaycastHitAny(Vector2 position);
    /// The current data of a pointer; null if there is none.
    PointerEventData* FindPointer(int pointerId) const;

    void OnDisabled() override;

private:
    void ProcessTouch(const Touch& touch);
    void ProcessMouse();
    void ProcessKeys();
    PointerEventData& GetPointer(int pointerId);
    void UpdatePointer(PointerEventData& pointer, Vector2 position);
    void Press(PointerEventData& pointer);
    void Release(PointerEventData& pointer, bool isCanceled);
    void MoveAndDrag(PointerEventData& pointer);
    void Hover(PointerEventData& pointer, SceneObject* target);
    void Scroll(PointerEventData& pointer);
    void Select(SceneObject* pressed);

    EventSystem* system = nullptr;    // the last caller of `Process`
    std::map<int, Ref<PointerEventData>> pointers;
    Ref<AxisEventData> keyData;
    Ref<PointerEventData> eventData;    // reused by `IsRaycastHitAny`
    std::vector<RaycastResult> raycastResults;
};

}    // namespace engine
