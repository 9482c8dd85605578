/*
 * Copies object names into a fixed set of slots, found by object id, and redirects the scripts'
 * `name` property to them. A component is first resolved to its owner, so both use one slot. Once
 * all slots are used, the index is forgotten and filling starts over at the first slot.
 */
#include "ui/order/ObjectNameMgr.h"

#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace client {
namespace {

template <class T>
T& FindNamed(T& obj) {
    const auto* component = As<Component>(const_cast<Object*>(&obj));
    return component ? component->owner : obj;
}

}    // namespace

const std::string& ObjectNameMgr::GetObjectName(const Object& object) {
    const Object& obj = FindNamed(object);
    const auto [known, isNew] = slotIndexDic.try_emplace(obj.GetId(), curSlotIndex);
    const int slot = known->second;
    if (!isNew) return nameSlots[slot];
    nameSlots[slot] = obj.name;
    // Clearing drops only the index. The strings stay in the array, so the reference returned
    // below is still valid even for the last slot.
    if (++curSlotIndex == slotCount) {
        slotIndexDic.clear();
        curSlotIndex = 0;
    }
    return nameSlots[slot];
}

void ObjectNameMgr::SetObjectName(Object& object, std::string name) {
    Object& obj = FindNamed(object);
    // Only a name that is already cached is updated here; any other is copied on its next read.
    // This must happen before `name` is moved from.
    if (const auto known = slotIndexDic.find(obj.GetId()); known != slotIndexDic.end()) nameSlots[known->second] = name;
    obj.name = std::move(name);
}

void ObjectNameMgr::Describe() {
    std::deque<ScriptMember>& members = typeInfo<Object>.members;
    // Members from this position on are the ones that `Extension` adds below.
    const std::size_t known = members.size();
    Extension<Object>("ObjectNameMgr")
        .Property(
            "name", [](Object& self) { return Instance().GetObjectName(self); },
            [](Object& self, std::string name) { Instance().SetObjectName(self, std::move(name)); });
    // Replace the engine's own members, because scripts would find those first.
    for (; members.size() > known; members.pop_back()) {
        // The search runs from the front, so it meets the engine's member before the new one at
        // the back. The kind must match as well as the name.
        const auto own = std::find_if(members.begin(), members.end(), [&](const ScriptMember& member) {
            return member.name == members.back().name && member.kind == members.back().kind;
        });
        *own = std::move(members.back());
    }
}

}    // namespace client
