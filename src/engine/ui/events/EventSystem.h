#pragma once

#include "engine/input/Touch.h"
#include "engine/ui/UIBehaviour.h"
#include "engine/ui/events/EventData.h"

namespace engine {

class InputModule;

/// Brings pointers and keys to the UI: `InputModule` beside it turns them into events. One a scene is enough.
///     if (EventSystem::IsTouchOnUI(touch)) return;    // this finger is none of the world's business
class EventSystem final : public UIBehaviour {
public:
    static void Describe();
    /// The one that is on; null when there is none.
    static EventSystem* Current();

    /// What has the keys: the input field that is typed into, or the button that Return would press.
    SceneObject* GetSelectedObject() const { return selected.Get(); }
    void SetSelectedObject(SceneObject* object);
    InputModule* GetInputModule() const;

    int pixelDragThreshold = 10;    // a finger trembles: less than this is still a click
    bool isSendingNavigation = true;

    /// All that lies under the pointer, the topmost first.
    void RaycastAll(PointerEventData& data, std::vector<RaycastResult>& results, bool isForceRaycast = false);

    /// Where a pointer hits the middle of an object, named by its path in the scene; nothing while something else is in the way.
    static std::optional<Vector2> FindPlaceToTap(const std::string& path);

    // A press on the UI reaches the UI alone. These tell others about it.
    /// Whether the finger began on the UI; from its first frame to its last, whoever asks first.
    static bool IsTouchOnUI(const Touch& touch);
    /// Whether a pointer is over the UI now.
    bool IsPointerOverSceneObject(int pointerId = PointerEventData::mouseId) const;

    // While a finger swipes, looking for what lies under it can be left out. The gestures say when.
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
