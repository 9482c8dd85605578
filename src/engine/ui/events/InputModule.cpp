/*
 * Turns the touches, mouse buttons and keys of a frame into calls of the UI handlers. `Process`
 * takes touches first, then the mouse, then keys, and goes on only while the module is enabled.
 * Pointers keep their state in `pointers` between frames: `UpdatePointer` finds what lies under
 * one, `Press` notes who takes the press and the drag, `MoveAndDrag` sends hover and drag events,
 * and `Release` ends it with a click or a drop. In a frame `UpdatePointer` must run before the
 * others, which read its raycast result. Some helpers use `system`, so they depend on `Process`
 * having set it.
 */
#include "engine/ui/events/InputModule.h"

#include <algorithm>

#include "engine/base/Clock.h"
#include "engine/base/ListPool.h"
#include "engine/input/Input.h"
#include "engine/object/Describe.h"
#include "engine/ui/events/EventHandlers.h"
#include "engine/ui/events/EventSystem.h"

namespace engine {
namespace {

// Longest time between two presses that still count as one series. Mouse presses at 10.0 s and
// 10.2 s on one object give a `clickCount` of 1 and 2; one at 10.6 s starts again at 1.
constexpr float doubleClickSeconds = 0.3f;

// Climbs from `a` until `b` lies below it. Null when either is null or they share no parent; `b`
// is tested first because the loop uses it.
SceneObject* CommonParent(SceneObject* a, SceneObject* b) {
    if (!b) return nullptr;
    while (a && !b->IsChildOf(*a)) a = a->GetParent();
    return a;
}

}    // namespace

void InputModule::Describe() {
    Description<InputModule>("InputModule")
        .Base<UIBehaviour>()
        .OnePerObject()
        .Variable("inputOverride", &InputModule::inputOverride)
        .Method("IsRaycastHitAny", &InputModule::IsRaycastHitAny);
}

PointerEventData* InputModule::FindPointer(int pointerId) const {
    const auto known = pointers.find(pointerId);
    return known == pointers.end() ? nullptr : known->second.Get();
}

PointerEventData& InputModule::GetPointer(int pointerId) {
    Ref<PointerEventData>& pointer = pointers[pointerId];
    if (!pointer) {
        pointer = MakeAsset<PointerEventData>();
        pointer->pointerId = pointerId;
    }
    return *pointer;
}

// Works outside `Process` too: it asks the event system of its own object, and a separate
// `eventData` leaves the real pointers as they are.
bool InputModule::IsRaycastHitAny(Vector2 position) {
    EventSystem* own = owner.GetComponent<EventSystem>();
    if (!own) return false;
    if (!eventData) eventData = MakeAsset<PointerEventData>();
    eventData->position = position;
    own->RaycastAll(*eventData, raycastResults, true);
    return !raycastResults.empty();
}

void InputModule::Process(EventSystem& caller) {
    // A handler may destroy both components. Their memory stays valid for the frame, but the remaining pointers must be
    // skipped.
    system = &caller;
    if (inputOverride) {
        for (int i = 0, count = inputOverride->GetTouchCount(); i < count && inputOverride && IsActiveAndEnabled(); ++i)
            ProcessTouch(inputOverride->GetTouch(i));
    } else {
        // A copy, because the handlers run inside the loop and may change the list.
        const auto touches = ListPool<Touch>::CopyOf(Input::GetTouches());
        for (const Touch& touch : touches)
            if (!touch.isMouse && IsActiveAndEnabled()) ProcessTouch(touch);
    }
    if (!EventSystem::isIgnoerMouseEventProcess && IsActiveAndEnabled()) ProcessMouse();
    if (IsActiveAndEnabled()) ProcessKeys();
}

void InputModule::OnDisabled() {
    // No release will arrive any more, so whatever is pressed or dragged ends here.
    const auto old = std::exchange(pointers, {});
    // The map is already empty here, so handlers cannot change what this loop walks over. A
    // canceled release sends the up event and the end of a drag, but no click or drop.
    for (const auto& [id, pointer] : old) {
        Release(*pointer, true);
        Hover(*pointer, nullptr);
    }
}

void InputModule::UpdatePointer(PointerEventData& pointer, Vector2 position) {
    pointer.isUsed = false;
    pointer.delta = position - pointer.position;
    pointer.position = position;
    auto results = ListPool<RaycastResult>::Get();
    system->RaycastAll(pointer, results);
    pointer.pointerCurrentRaycast = results.empty() ? RaycastResult() : std::move(results.front());
}

void InputModule::ProcessTouch(const Touch& touch) {
    // Keeps the data alive when a handler disables the module, which empties `pointers`.
    const Ref<PointerEventData> pointer = &GetPointer(touch.fingerId);
    pointer->fingerId = touch.fingerId;
    // Gives a new finger a delta of zero instead of a jump from the default position.
    if (touch.phase == TouchPhase::Began) pointer->position = touch.position;
    UpdatePointer(*pointer, touch.position);
    if (touch.phase == TouchPhase::Began) Press(*pointer);
    if (!touch.IsOver()) {
        MoveAndDrag(*pointer);
        return;
    }
    Release(*pointer, touch.phase == TouchPhase::Canceled);
    Hover(*pointer, nullptr);    // a finger that has left the screen is over nothing
    pointers.erase(touch.fingerId);
}

void InputModule::ProcessMouse() {
    const Vector2 position = Input::GetMousePosition();
    for (const InputButton button : {InputButton::Left, InputButton::Right, InputButton::Middle}) {
        const int number = static_cast<int>(button);
        const bool isLeft = button == InputButton::Left;
        const bool isPressed = Input::IsMouseButtonPressed(number), isReleased = Input::IsMouseButtonReleased(number);
        // Each button has its own pointer; number 2 gets `mouseId - 2`.
        const int id = PointerEventData::mouseId - number;
        // The left pointer runs even with no button down, because it also hovers and scrolls; the
        // others only while in use.
        if (!isLeft && !isPressed && !isReleased && !Input::IsMouseButtonDown(number)) continue;
        const PointerEventData* known = FindPointer(id);
        if (isLeft && !known && position == Vector2(0.0f) && !isPressed) continue;    // there is no mouse
        const Ref<PointerEventData> pointer = &GetPointer(id);
        pointer->button = button;
        UpdatePointer(*pointer, position);
        if (isLeft && Input::GetMouseScroll() != Vector2(0.0f)) Scroll(*pointer);
        if (isPressed) Press(*pointer);
        MoveAndDrag(*pointer);
        if (isReleased) Release(*pointer, Input::IsMouseButtonCanceled(number));
        if (isLeft && isReleased) Hover(*pointer, pointer->pointerCurrentRaycast.sceneObject.Get());
    }
}

// Only takes the focus away: a press elsewhere clears the selection, one on the selected object
// keeps it.
void InputModule::Select(SceneObject* pressed) {
    SceneObject* next = FindHandler<SelectHandler>(pressed);
    if (next != system->GetSelectedObject()) system->SetSelectedObject(nullptr);
}

void InputModule::Press(PointerEventData& pointer) {
    SceneObject* hit = pointer.pointerCurrentRaycast.sceneObject.Get();
    Hover(pointer, hit);
    pointer.isEligibleForClick = true;
    pointer.delta = {0, 0};
    pointer.isDragging = false;
    pointer.isUsingDragThreshold = true;
    pointer.pressPosition = pointer.position;
    pointer.pointerPressRaycast = pointer.pointerCurrentRaycast;
    pointer.rawPointerPress = hit;
    // Before the down event, so that a handler which selects its object is not undone.
    Select(hit);

    SceneObject* taker = ExecuteHierarchy(hit, pointer, &PointerDownHandler::OnPointerDown);
    // An object that handles only clicks must also be remembered, or `Release` could not click it.
    if (!taker) taker = FindHandler<PointerClickHandler>(hit);
    const float now = Clock::RealTime();
    const bool isNext = taker && pointer.pointerPress == taker && now - pointer.clickTime < doubleClickSeconds;
    pointer.clickCount = isNext ? pointer.clickCount + 1 : 1;
    pointer.clickTime = now;
    pointer.pointerPress = taker;
    pointer.pointerDrag = FindHandler<DragHandler>(hit);
    Execute(pointer.pointerDrag.Get(), pointer, &InitializePotentialDragHandler::OnInitializePotentialDrag);
}

void InputModule::Release(PointerEventData& pointer, bool isCanceled) {
    SceneObject* under = pointer.pointerCurrentRaycast.sceneObject.Get();
    const Ref<SceneObject> pressed = pointer.pointerPress;
    Execute(pressed.Get(), pointer, &PointerUpHandler::OnPointerUp);
    // The release must be over the object that took the press: pressed on one button and let go
    // over another, neither is clicked.
    if (!isCanceled && pointer.isEligibleForClick && pressed && FindHandler<PointerClickHandler>(under) == pressed.Get()) {
        if (trackClickAction) Guarded("Click", [&] { trackClickAction(pressed.Get()); });
        Execute(pressed.Get(), pointer, &PointerClickHandler::OnPointerClick);
    } else if (!isCanceled && pointer.pointerDrag && pointer.isDragging) {
        ExecuteHierarchy(under, pointer, &DropHandler::OnDrop);
    }
    pointer.isEligibleForClick = false;
    pointer.rawPointerPress = nullptr;
    // After the drop, whose handler can still read `pointerDrag`. `pointerPress` is kept, since
    // the next `Press` compares with it to count clicks.
    if (pointer.isDragging) Execute(pointer.pointerDrag.Get(), pointer, &EndDragHandler::OnEndDrag);
    pointer.isDragging = false;
    pointer.pointerDrag = nullptr;
}

void InputModule::MoveAndDrag(PointerEventData& pointer) {
    Hover(pointer, pointer.pointerCurrentRaycast.sceneObject.Get());
    if (!pointer.pointerDrag || pointer.delta == Vector2(0.0f)) return;
    if (!pointer.isDragging) {
        // Measured from the press, so slow movement adds up. With a threshold of 10 and a press at
        // (100, 100), (105, 108) is about 9.4 away and waits; (106, 108) is exactly 10 and starts
        // the drag.
        const float way = glm::distance(pointer.pressPosition, pointer.position);
        if (pointer.isUsingDragThreshold && way < static_cast<float>(system->pixelDragThreshold)) return;
        Execute(pointer.pointerDrag.Get(), pointer, &BeginDragHandler::OnBeginDrag);
        pointer.isDragging = true;
    }
    // The dragged object takes the press from any other one: a button in a list does not click when the list moves.
    if (pointer.pointerPress != pointer.pointerDrag) {
        Execute(pointer.pointerPress.Get(), pointer, &PointerUpHandler::OnPointerUp);
        pointer.isEligibleForClick = false;
        pointer.pointerPress = nullptr;
        pointer.rawPointerPress = nullptr;
    }
    Execute(pointer.pointerDrag.Get(), pointer, &DragHandler::OnDrag);
}

// Sends exits, then enters, only for the parts of the tree that differ. From one row of a list to
// another, the old row gets an exit and the new one an enter; the objects above the list hear
// nothing.
void InputModule::Hover(PointerEventData& pointer, SceneObject* target) {
    const Ref<SceneObject> next = target;
    // With no target, objects may still be in `hovered` although the entered one is destroyed;
    // they need their exit.
    if (pointer.pointerEnter == next && (target || pointer.hovered.empty())) return;
    SceneObject* common = CommonParent(pointer.pointerEnter.Get(), target);
    const std::vector<Ref<SceneObject>> old = std::exchange(pointer.hovered, {});
    for (const Ref<SceneObject>& object : old) {
        if (object && common && common->IsChildOf(*object))
            pointer.hovered.push_back(object);
        else
            Execute(object.Get(), pointer, &PointerExitHandler::OnPointerExit);
    }
    pointer.pointerEnter = next;
    for (SceneObject* object = next.Get(); object && object != common; object = object->GetParent()) {
        Execute(object, pointer, &PointerEnterHandler::OnPointerEnter);
        pointer.hovered.emplace_back(object);
    }
}

void InputModule::Scroll(PointerEventData& pointer) {
    pointer.scrollDelta = Input::GetMouseScroll();
    ExecuteHierarchy(pointer.pointerCurrentRaycast.sceneObject.Get(), pointer, &ScrollHandler::OnScroll);
}

void InputModule::ProcessKeys() {
    const Ref<SceneObject> selected = system->GetSelectedObject();
    if (!selected) return;
    if (!keyData) keyData = MakeAsset<AxisEventData>();
    const Ref<AxisEventData> data = keyData;
    data->isUsed = false;
    data->selectedObject = selected;
    // Comes first, so that an object can use up the keys by setting `isUsed`.
    Execute(selected.Get(), *data, &UpdateSelectedHandler::OnUpdateSelected);
    if (data->isUsed || !system->isSendingNavigation) return;    // an input field keeps its keys
    if (Input::IsKeyPressed(KeyCode::Return)) Execute(selected.Get(), *data, &SubmitHandler::OnSubmit);
    if (Input::IsKeyPressed(KeyCode::Escape)) Execute(selected.Get(), *data, &CancelHandler::OnCancel);
    // In the order of `MoveDirection`: the index is cast to it below.
    const std::pair<KeyCode, Vector2> arrows[] = {
        {KeyCode::LeftArrow, {-1, 0}}, {KeyCode::UpArrow, {0, 1}}, {KeyCode::RightArrow, {1, 0}}, {KeyCode::DownArrow, {0, -1}}};
    for (int i = 0; i < 4; ++i) {
        // A held arrow repeats, unlike the keys above.
        if (!std::ranges::count(Input::GetTyped(), arrows[i].first, &Input::Typed::key)) continue;
        data->moveVector = arrows[i].second;
        data->moveDirection = static_cast<MoveDirection>(i);
        Execute(selected.Get(), *data, &MoveHandler::OnMove);
    }
}

}    // namespace engine
