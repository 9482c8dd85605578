/*
 * Drives the UI's input once per frame and answers what lies under a point. Of the enabled systems
 * only the first in the list works: it judges new touches, then lets its input module process the
 * frame. `RaycastAll` collects the hits of the running raycasters and sorts them front to back,
 * while `SetSelectedObject` tells the old and the new object about a change. The verdicts on
 * touches and the slots that stop raycasts for swiping fingers are shared by all systems, and the
 * frame counter behind those slots advances only in `OnFrame`.
 */
#include "engine/ui/events/EventSystem.h"

#include <algorithm>

#include "engine/base/ListPool.h"
#include "engine/input/Input.h"
#include "engine/input/TouchGestures.h"
#include "engine/object/Describe.h"
#include "engine/object/FrameOrder.h"
#include "engine/object/Scene.h"
#include "engine/ui/RectUtility.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/events/BaseRaycaster.h"
#include "engine/ui/events/EventHandlers.h"
#include "engine/ui/events/InputModule.h"

namespace engine {
namespace {

std::vector<EventSystem*> runningSystems;
std::vector<std::pair<int, bool>> judgedTouches;    // fingers that are down, and whether they began on the UI

float CameraDepth(const RaycastResult& result) {
    // A hit without a camera belongs to a canvas drawn over all cameras, so it gets the greatest
    // depth and comes first.
    return result.camera ? result.camera->depth : std::numeric_limits<float>::max();
}

int OrderOf(const Canvas* canvas) { return canvas ? canvas->GetSortingOrder() : 0; }
const Canvas* RootOf(const Canvas* canvas) { return canvas ? &canvas->GetRootCanvas() : nullptr; }

// True if `a` is nearer to the viewer. Each criterion counts only when those before it are equal:
// camera depth, sorting order of the hit, that of the canvas, then depth within one root canvas or
// distance between two.
bool IsInFront(const RaycastResult& a, const RaycastResult& b) {
    if (a.camera != b.camera && CameraDepth(a) != CameraDepth(b)) return CameraDepth(a) > CameraDepth(b);
    if (a.sortingOrder != b.sortingOrder) return a.sortingOrder > b.sortingOrder;
    const Canvas* own = Canvas::Find(*a.sceneObject);
    const Canvas* other = Canvas::Find(*b.sceneObject);
    // The order of a graphic can differ from that of its canvas. If two are equal, the canvases decide.
    if (OrderOf(own) != OrderOf(other)) return OrderOf(own) > OrderOf(other);
    own = RootOf(own);
    other = RootOf(other);
    if (own == other) return a.depth > b.depth;
    if (a.distance != b.distance) return a.distance < b.distance;
    // As a last resort, the root canvas that comes later in the list is in front.
    const std::vector<Canvas*>& all = Canvas::All();
    return std::find(all.begin(), all.end(), own) > std::find(all.begin(), all.end(), other);
}

}    // namespace

bool EventSystem::isIgnoerMouseEventProcess = false;
bool EventSystem::isRaycastIsStopDebug = false;
bool EventSystem::isRaycastIsStopOptimize = false;
bool EventSystem::s_raycastIsStopInGestureSwipe = false;
// A slot holds the id of a stopped finger, and -1 marks it as free. The frame at the same index in
// the next array tells when the finger was registered.
std::array<int, 5> EventSystem::s_raycastStopFigerids{-1, -1, -1, -1, -1};
std::array<int, 5> EventSystem::s_raycastStopFrameCounts{-1, -1, -1, -1, -1};
int EventSystem::s_raycastStopFrameCount = 0;

void EventSystem::Describe() {
    Description<EventSystem>("EventSystem")
        .Base<UIBehaviour>()
        .OnePerObject()
        .Needs<InputModule>()
        .FrameOrder(frameOrder::eventSystem)
        .Field("pixelDragThreshold", &EventSystem::pixelDragThreshold)
        .Field("sendNavigationEvents", &EventSystem::isSendingNavigation)
        .StaticProperty("current", &EventSystem::Current)
        .Property("currentSelectedSceneObject", &EventSystem::GetSelectedObject)
        .Method("SetSelectedSceneObject", &EventSystem::SetSelectedObject)
        .Method("IsPointerOverSceneObject", &EventSystem::IsPointerOverSceneObject, PointerEventData::mouseId)
        .Method("IsTouchOnUI", [](EventSystem&, const Touch& touch) { return IsTouchOnUI(touch); })
        .Method("RaycastAll", [](EventSystem& self, PointerEventData& data) {
            std::vector<RaycastResult> results;
            self.RaycastAll(data, results);
            return results;
        });
}

EventSystem* EventSystem::Current() { return runningSystems.empty() ? nullptr : runningSystems.front(); }

void EventSystem::OnEnabled() {
    runningSystems.push_back(this);
    TouchGestures::ui = {&IsTouchOnUI, &UseRycastStopOptimizeInGestureSwipe, &UnUseRycastStopOptimizeInGestureSwipe};
}
void EventSystem::OnDisabled() { std::erase(runningSystems, this); }

InputModule* EventSystem::GetInputModule() const { return owner.GetComponent<InputModule>(); }

void EventSystem::OnFrame() {
    // Other enabled systems do nothing until the first one is disabled, so the counter below
    // advances once per frame.
    if (Current() != this) return;
    ++s_raycastStopFrameCount;
    // Judging a touch as it begins fixes the answer for its whole life, even if the finger later
    // slides off or onto the UI.
    for (const Touch& touch : Input::GetTouches())
        if (touch.phase == TouchPhase::Began) IsTouchOnUI(touch);
    InputModule* module = GetInputModule();
    if (module && module->IsActiveAndEnabled()) module->Process(*this);
}

void EventSystem::SetSelectedObject(SceneObject* object) {
    if (selected == object || isSelecting) return;
    isSelecting = true;    // handlers of a selection event must not change the selection
    const Ref<BaseEventData> data = MakeAsset<BaseEventData>();
    data->selectedObject = object;
    // The selection changes before either event, so a deselect handler that reads it already sees
    // the new object. Both are held by `Ref` because a handler may destroy them, and `Execute`
    // accepts null.
    const Ref<SceneObject> old = std::exchange(selected, object), next = object;
    Execute(old.Get(), *data, &DeselectHandler::OnDeselect);
    Execute(next.Get(), *data, &SelectHandler::OnSelect);
    isSelecting = false;
}

void EventSystem::RaycastAll(PointerEventData& data, std::vector<RaycastResult>& results, bool isForceRaycast) {
    // Clearing comes before the early return, so that a stopped raycast leaves no hits of an
    // earlier call. Forcing bypasses the stop for a finger, but not the debug switch.
    results.clear();
    if (isRaycastIsStopDebug || (!isForceRaycast && IsStopped(data.fingerId))) return;
    const auto raycasters = ListPool<BaseRaycaster*>::CopyOf(BaseRaycaster::All());
    for (BaseRaycaster* raycaster : raycasters)
        if (raycaster->IsActiveAndEnabled()) raycaster->Raycast(data, results);
    // An insertion sort: the results are few, and `std::stable_sort` would allocate memory.
    for (auto each = results.begin(); each != results.end(); ++each)
        std::rotate(std::upper_bound(results.begin(), each, *each, IsInFront), each, each + 1);
}

// Gives the screen position of the object's centre, but only if a tap there would reach it. An
// object that is missing, inactive, outside a canvas or covered by something else gives no place.
std::optional<Vector2> EventSystem::FindPlaceToTap(const std::string& path) {
    const SceneObject* object = Scene::Find(path);
    Canvas* canvas = object && object->IsActive() ? Canvas::Find(*object) : nullptr;
    const RectTransform* rect = canvas ? As<RectTransform>(&object->GetTransform()) : nullptr;
    if (!rect || !Current()) return std::nullopt;
    const Ref<PointerEventData> data = MakeAsset<PointerEventData>();
    data->position = WorldToScreenPoint(canvas->GetEventCamera(), rect->TransformPoint({rect->GetRect().Center(), 0}));
    std::vector<RaycastResult> results;
    // Forced, so that a swipe in progress doesn't make the object look unreachable.
    Current()->RaycastAll(*data, results, true);
    if (results.empty() || !results.front().sceneObject->IsChildOf(*object)) return std::nullopt;
    return data->position;
}

bool EventSystem::IsStopped(int fingerId) {
    if (!isRaycastIsStopOptimize || !s_raycastIsStopInGestureSwipe) return false;
    // The stop takes effect on the second frame after registration: a finger registered in frame
    // 10 is still tested in frame 11 and is stopped from frame 12 on.
    for (std::size_t i = 0; i < s_raycastStopFigerids.size(); ++i)
        if (s_raycastStopFigerids[i] == fingerId && s_raycastStopFrameCount - s_raycastStopFrameCounts[i] > 1) return true;
    return false;
}

void EventSystem::UseRycastStopOptimizeInGestureSwipe(int figerId) {
    s_raycastIsStopInGestureSwipe = true;
    // A finger that is already registered reuses its slot, so it never takes two; its frame is
    // renewed, which starts the wait again. With all five slots taken by others, a further finger
    // is not registered.
    auto slot = std::find(s_raycastStopFigerids.begin(), s_raycastStopFigerids.end(), figerId);
    if (slot == s_raycastStopFigerids.end()) slot = std::find(s_raycastStopFigerids.begin(), s_raycastStopFigerids.end(), -1);
    if (slot == s_raycastStopFigerids.end()) return;
    *slot = figerId;
    s_raycastStopFrameCounts[slot - s_raycastStopFigerids.begin()] = s_raycastStopFrameCount;
}

void EventSystem::UnUseRycastStopOptimizeInGestureSwipe(int figerId) {
    s_raycastIsStopInGestureSwipe = false;
    const auto slot = std::find(s_raycastStopFigerids.begin(), s_raycastStopFigerids.end(), figerId);
    if (slot == s_raycastStopFigerids.end()) return;
    *slot = s_raycastStopFrameCounts[slot - s_raycastStopFigerids.begin()] = -1;
}

// Frees the slots but leaves the flag as it is. With the slots empty, `IsStopped` finds no match
// for fingers numbered from 0 up.
void EventSystem::ClearAllUseRycastStopOptimizeInGestureSwipe() {
    s_raycastStopFigerids.fill(-1);
    s_raycastStopFrameCounts.fill(-1);
}

bool EventSystem::IsTouchOnUI(const Touch& touch) {
    const auto isOver = [](const std::pair<int, bool>& judged) {
        return std::none_of(Input::GetTouches().begin(), Input::GetTouches().end(),
                            [&](const Touch& each) { return each.fingerId == judged.first; });
    };
    // Forgets fingers that have been lifted, so the list doesn't grow and a later touch with the
    // same id doesn't inherit the verdict. This must precede the search, since erasing invalidates
    // iterators.
    std::erase_if(judgedTouches, isOver);
    const auto known =
        std::find_if(judgedTouches.begin(), judgedTouches.end(), [&](const auto& each) { return each.first == touch.fingerId; });
    // A touch that is just beginning is judged afresh even if its id is known.
    if (known != judgedTouches.end() && touch.phase != TouchPhase::Began) return known->second;
    EventSystem* system = Current();
    InputModule* module = system ? system->GetInputModule() : nullptr;
    // Without a system or module the touch counts as off the UI, and that answer is remembered,
    // too.
    const bool isOnUI = module && module->IsRaycastHitAny(touch.position);
    if (known != judgedTouches.end())
        known->second = isOnUI;
    else
        judgedTouches.emplace_back(touch.fingerId, isOnUI);
    return isOnUI;
}

bool EventSystem::IsPointerOverSceneObject(int pointerId) const {
    const InputModule* module = GetInputModule();
    const PointerEventData* pointer = module ? module->FindPointer(pointerId) : nullptr;
    // False for an unknown pointer as well as for one that is over nothing.
    return pointer && pointer->pointerEnter;
}

}    // namespace engine
