/*
 * Keeps sorted lists of components, grouped by the calls they take, and runs through them on
 * demand. Components may be added or removed at any time, even from within a callback, so a pass
 * must not move its entries: removal leaves a hole, and additions wait in `added` until `Tidy`
 * merges them before the next outermost pass. Components that still need `OnStart` wait in a queue
 * of their own, which is emptied before the frame calls and again before the late frame calls.
 */
#include "engine/object/FrameCalls.h"

#include <algorithm>

#include "engine/base/Log.h"

namespace engine {
namespace {

struct Entry {
    int order;
    ObjectId id;
    Component* component;    // null if it has been removed; the next pass deletes the entry
    friend bool operator<(const Entry& a, const Entry& b) { return a.order != b.order ? a.order < b.order : a.id < b.id; }
};

// Sorted, so that a component can be found without storing its index.
class CallList {
public:
    void Add(Component& component) { added.push_back({component.GetType().GetFrameOrder(), component.GetId(), &component}); }

    void Remove(Component& component) {
        // Order and id alone decide the position, so a hole keeps the list sorted for this search.
        // If a component was removed and added again during one pass, its old entry is a null hole
        // and the new one is found in `added`.
        const Entry wanted{component.GetType().GetFrameOrder(), component.GetId(), nullptr};
        const auto found = std::lower_bound(entries.begin(), entries.end(), wanted);
        if (found != entries.end() && found->component == &component) {
            found->component = nullptr;
            hasHoles = true;
        } else {
            std::erase_if(added, [&](const Entry& entry) { return entry.component == &component; });
        }
    }

    template <class Call>
    void Run(const char* what, Call call) {
        // A pass that is started from within a callback skips this, since the outer loop still
        // relies on its indices.
        if (!isRunning) Tidy();
        const bool isOuter = !std::exchange(isRunning, true);
        for (std::size_t i = 0, count = entries.size(); i < count; ++i) {
            Component* component = entries[i].component;
            if (!component) continue;
            try {
                call(*component);
            } catch (const std::exception& exception) {
                Log::Exception(component->GetType().name + " " + what, exception);
            }
        }
        if (isOuter) isRunning = false;
    }

private:
    void Tidy() {
        if (std::exchange(hasHoles, false)) std::erase_if(entries, [](const Entry& entry) { return !entry.component; });
        if (added.empty()) return;
        std::sort(added.begin(), added.end());
        const std::size_t middle = entries.size();
        entries.insert(entries.end(), added.begin(), added.end());
        added.clear();
        // Both halves are sorted, so a merge is needed only if the first new entry belongs before
        // the last old one: orders 0, 10 plus -100 are merged, 0, 10 plus 300 are not.
        if (middle > 0 && entries[middle] < entries[middle - 1])
            std::inplace_merge(entries.begin(), entries.begin() + middle, entries.end());
    }

    std::vector<Entry> entries, added;
    bool hasHoles = false;
    bool isRunning = false;
};

CallList frameList, animationList, lateList, applicationList, routineList;
std::vector<Ref<Component>> waitingStarts;
bool isApplicationPaused = false;

}    // namespace

void FrameCalls::Add(Component& component) {
    component.isListed = true;
    if (component.overriddenCalls.frame) frameList.Add(component);
    if (component.overriddenCalls.animation) animationList.Add(component);
    if (component.overriddenCalls.lateFrame) lateList.Add(component);
    if (component.overriddenCalls.application) applicationList.Add(component);
    if (component.routines) routineList.Add(component);
    if (component.overriddenCalls.start && !component.isStarted) waitingStarts.emplace_back(&component);
}

void FrameCalls::AddRoutines(Component& component) {
    // `isRunning` can still be true after `StopForDestroy`; this check keeps such a component from
    // being listed again.
    if (component.isDestroying) return;
    component.isListed = true;
    routineList.Add(component);
}

void FrameCalls::Remove(Component& component) {
    // A second removal ends here, as when `Deactivate` follows `StopForDestroy`. `waitingStarts`
    // is left alone, because `RunStarts` skips what is not listed.
    if (!std::exchange(component.isListed, false)) return;
    if (component.overriddenCalls.frame) frameList.Remove(component);
    if (component.overriddenCalls.animation) animationList.Remove(component);
    if (component.overriddenCalls.lateFrame) lateList.Remove(component);
    if (component.overriddenCalls.application) applicationList.Remove(component);
    if (component.routines) routineList.Remove(component);
}

void FrameCalls::RunStarts() {
    // `OnStart` may enable other components. They start in the same loop, as they may get their first frame call in this pass.
    for (std::size_t i = 0; i < waitingStarts.size(); ++i) {
        // A copy, because `OnStart` may append to the vector and so move its elements. It also
        // tells afterwards whether the component still exists.
        const Ref<Component> component = waitingStarts[i];
        // A component that was disabled before its start is dropped here; `Add` queues it again
        // when it is next enabled.
        if (!component || component->isStarted || !component->isListed) continue;
        component->isStarted = true;
        try {
            component->OnStart();
        } catch (const std::exception& exception) {
            Log::Exception((component ? component->GetType().name : "Component") + " start", exception);
        }
    }
    waitingStarts.clear();
}

void FrameCalls::RunFrame() {
    RunStarts();
    frameList.Run("frame", [](Component& component) { component.OnFrame(); });
}

void FrameCalls::RunRoutines() {
    routineList.Run("routine", [](Component& component) { component.routines->Step(); });
}

void FrameCalls::RunAnimation() {
    animationList.Run("animation", [](Component& component) { component.OnAnimate(); });
}

void FrameCalls::RunLateFrame() {
    RunStarts();
    lateList.Run("late frame", [](Component& component) { component.OnLateFrame(); });
}

void FrameCalls::RunEndOfFrame() {
    routineList.Run("routine", [](Component& component) { component.routines->StepEndOfFrame(); });
}

void FrameCalls::SendFocus(bool hasFocus) {
    applicationList.Run("focus", [&](Component& component) { component.OnFocus(hasFocus); });
}
void FrameCalls::SendPause(bool isPaused) {
    // Set before the calls, so `IsPaused` already gives the new value inside `OnPause`.
    isApplicationPaused = isPaused;
    applicationList.Run("pause", [&](Component& component) { component.OnPause(isPaused); });
}
bool FrameCalls::IsPaused() { return isApplicationPaused; }
void FrameCalls::SendQuit() {
    applicationList.Run("quit", [](Component& component) { component.OnQuit(); });
}

}    // namespace engine
