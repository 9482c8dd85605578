#pragma once

#include <algorithm>
#include <unordered_map>
#include <vector>

#include "core/schedule/SRPTime.h"
#include "engine/graphics/components/Renderer.h"
#include "engine/object/SceneObject.h"

namespace client {

/// A scene object, and for how many seconds it was active since its last record.
struct ActiveItem {
    Ref<SceneObject> go;
    bool isActive = false;
    float lastEnableTime = 0, totalActiveTime = 0;

    void End(float now) {
        if (isActive) totalActiveTime += now - lastEnableTime;
        isActive = false;
    }
};

/// The objects that a profile watches. They are recorded when they are destroyed, and the remaining ones at each report.
template <class Item>
class ActiveItems {
public:
    Item& Enable(SceneObject& go) {
        Item& item = items[go.GetId()];
        item.go = &go;
        item.isActive = true;
        item.lastEnableTime = SRPTime::GetFrameTime();
        return item;
    }
    Item* Find(const SceneObject& go) {
        const auto found = items.find(go.GetId());
        return found == items.end() ? nullptr : &found->second;
    }
    void Disable(const SceneObject& go) {
        if (Item* item = Find(go)) item->End(SRPTime::GetFrameTime());
    }
    template <class Record>
    void Destroy(const SceneObject& go, Record record) {
        auto item = items.extract(go.GetId());
        if (!item) return;
        item.mapped().End(SRPTime::GetFrameTime());
        record(item.mapped());
    }

    /// Calls `record` for all objects, the oldest first, and then resets their time. While the profile is closed, no time is
    /// counted.
    template <class Record>
    void RecordAll(bool isOpen, Record record) {
        const float now = SRPTime::GetFrameTime();
        std::erase_if(items, [](const auto& entry) { return !entry.second.go; });
        std::vector<ObjectId> order;
        for (const auto& [id, item] : items) order.push_back(id);
        std::sort(order.begin(), order.end());
        for (const ObjectId id : order) {
            Item& item = items.at(id);
            const bool isActive = item.isActive;
            if (isOpen) item.End(now);
            record(item);
            item.isActive = isActive;
            item.lastEnableTime = now;
            item.totalActiveTime = 0;
        }
    }
    /// Updates the state of all objects after a pause in which the profile got no events.
    void Resume() {
        for (auto& [id, item] : items) {
            item.isActive = item.go && item.go->IsActive();
            item.lastEnableTime = SRPTime::GetFrameTime();
        }
    }
    void Clear() { items.clear(); }

private:
    std::unordered_map<ObjectId, Item> items;    // by object
};

/// Calls `visit` for each renderer of the object and of its descendants, depth first. Leaves out inactive descendants. The
/// object itself may be inactive, as pooled copies are.
template <class Visit>
void ForEachRenderer(const SceneObject& object, const Visit& visit) {
    for (Component* component : object.GetComponents())
        if (auto* renderer = As<Renderer>(component)) visit(*renderer);
    for (const SceneObject* child : object.GetChildren())
        if (child->IsActiveSelf()) ForEachRenderer(*child, visit);
}

}    // namespace client
