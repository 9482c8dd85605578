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

    /// Takes the place of the touches of `Input`; nothing gives them back.
    Ref<InputSource> inputOverride;

    /// Hears of each click of a pointer, before whoever is clicked.
    static inline Callback<void(SceneObject* target)> trackClickAction;

    /// Whether anything of the UI lies under a point of the screen.
    bool IsRaycastHitAny(Vector2 position);
    /// What it knows of a pointer; null when there is none.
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

    EventSystem* system = nullptr;    // that has called
    std::map<int, Ref<PointerEventData>> pointers;
    Ref<AxisEventData> keyData;
    Ref<PointerEventData> eventData;    // for questions about a point
    std::vector<RaycastResult> raycastResults;
};

}    // namespace engine
