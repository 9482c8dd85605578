#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <string_view>
#include <vector>

#include "assets/delivery/resident/WebGLMemory.h"
#include "core/WebGLGameEngineEvent.h"
#include "engine/base/ByteReader.h"

namespace client {

/// The items to load ahead, sorted by the player level that needs them. The configuration pack contains two lists; scripts choose
/// one. Loading starts at the player's level and stays a few levels ahead of it.
template <class Item>
class StealLists {
public:
    /// Format: the number of entries (int32), the number of entries of a second list for devices with little memory (int32), then
    /// both lists. Returns false if the section is damaged.
    bool Read(std::string_view section, int settingId, std::size_t itemSize, Item (*readItem)(ByteReader&)) {
        ByteReader reader(section);
        const auto normal = reader.Read<std::int32_t>();
        const auto lowMemory = reader.Read<std::int32_t>();
        if (normal < 0 || lowMemory < 0 || !reader.HasRoomFor(std::int64_t{normal} + lowMemory, itemSize)) return false;
        const bool isLow = WebGLMemory::memoryCapacity == MemoryCapacity::Low;
        if (isLow) reader.ReadBytes(static_cast<std::int64_t>(itemSize) * normal);
        std::vector<Item> items;
        for (std::int32_t i = 0; i < (isLow ? lowMemory : normal); ++i) items.push_back(readItem(reader));
        if (!reader.IsGood()) return false;
        lists[settingId] = std::move(items);
        return true;
    }

    void Use(int settingId) {
        if (settingId >= 0 && settingId < static_cast<int>(lists.size())) useSettingId = settingId;
    }
    const std::vector<Item>& GetItems() const { return lists[useSettingId]; }
    void DropItems() { lists[useSettingId].clear(); }

    /// Returns false if the list has no items for the player's level or above.
    bool Start() {
        const auto& items = GetItems();
        const auto first = std::find_if(items.begin(), items.end(),
                                        [](const Item& item) { return item.level >= WebGLGameEngineEvent::roleLevel; });
        if (first == items.end()) return false;
        next = static_cast<std::int32_t>(first - items.begin());
        UpdateWindow();
        return true;
    }
    /// Call it when the player's level has changed.
    void UpdateWindow() {
        const int level = WebGLGameEngineEvent::roleLevel;
        const int top = level + (WebGLMemory::memoryCapacity == MemoryCapacity::Low && level >= 50 ? 1 : 4);
        for (std::int32_t i = next; i < Count() && GetItems()[i].level <= top; ++i) last = i;
    }
    bool HasNext() const { return next <= last && next < Count(); }
    Item TakeNext() { return GetItems()[next++]; }
    bool IsAtEnd() const { return next >= Count(); }

    std::int32_t next = 0;
    std::int32_t last = 0;    // last index that the player's level allows

private:
    std::int32_t Count() const { return static_cast<std::int32_t>(GetItems().size()); }

    std::array<std::vector<Item>, 2> lists;
    int useSettingId = 0;
};

/// How long content loaded ahead is kept, in seconds.
inline int StealKeepTime() {
    constexpr int times[] = {480, 180, 60};    // by `MemoryCapacity`
    return times[static_cast<int>(WebGLMemory::memoryCapacity)];
}

}    // namespace client
