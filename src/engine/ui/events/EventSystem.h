#pragma once

#include "engine/input/Touch.h"
#include "engine/ui/UIBehaviour.h"
#include "engine/ui/events/EventData.h"

namespace engine {

class InputModule;

/// Sends pointer and key events to the UI; the `InputModule` on its object creates them. One for each scene is enough.
///     if (EventSystem::IsTouchOnUI(touch)) return;    // this finger belongs to the UI
class EventSystem final : public UIBehaviour {
public:
    static void Describe();
    /// The enabled event system; null if there is none.
    static EventSystem* Current();

    /// The object with the keyboard focus: the input field that is typed into, or the button that Return would press.
    SceneObject* GetSelectedObject() const { return selected.Get(); }
    void SetSelectedObject(SceneObject* object);
    InputModule* GetInputModule() const;

    int pixelDragThreshold = 10;    // a finger trembles: less than this is still a click
    bool isSendingNavigation = true;

    /// All objects under the pointer, the topmost first.
    void RaycastAll(PointerEventData& data, std::vector<RaycastResult>& results, bool isForceRaycast = false);

    /// The place on the screen where a pointer hits the middle of an object, given by its path in the scene. No value while
    /// something else covers it.
    static std::optional<Vector2> FindPlaceToTap(const std::string& path);

    // A press on the UI must not affect the rest of the game. Other code asks these functions.
    /// Whether the finger began on the UI. The answer is the same in each frame of the touch.
    static bool IsTouchOnUI(const Touch& touch);
    /// Whether a pointer is over the UI now.
    bool IsPointerOverSceneObject(int pointerId = PointerEventData::mouseId) const;

    // To save time, raycasts can be skipped while a finger swipes. The gestures decide when.
    static void UseRycastStopOptimizeInGestureSwipe(int figerId);
    static void UnUseRycastStopOptimizeInGestureSwipe(int figerId);
    static void ClearAllUseRycastStopOptimizeInGestureSwipe();
    static void SetIsUseRaycastStopOptimize(bool value) { isRaycastIsStopOptimize = value; }
    static void SetIsUseRaycastStopDebug(bool value) { isRaycastIsStopDebug = value; }
    static bool isIgnoerMouseEventProcess, isRaycastIsStopDebug, isRaycastIsStopOptimize, s_raycastIsStopInGestureSwipe;
    static std::array<int, 5> s_raycastStopFigerids, s_raycastStopFrameCounts;    // a slot for each finger, -1 when free
    static int s_raycastStopFrameCount;

    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;

private:
    static bool IsStopped(int fingerId);

    Ref<SceneObject> selected;
    bool isSelecting = false;
};

}    // namespace engine
