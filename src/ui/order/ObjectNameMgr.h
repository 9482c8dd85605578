#pragma once

#include <array>
#include <string>
#include <unordered_map>

#include "core/util/Singleton.h"
#include "engine/object/Object.h"

namespace client {

/// Caches the names of recently used objects. Scripts read and write each object's `name` through it.
///     ObjectNameMgr::Instance().GetObjectName(object)
/// If C++ code changes a name directly, scripts may still see the old one: call `SetObjectName` where that matters.
class ObjectNameMgr final : public Singleton<ObjectNameMgr> {
public:
    /// Makes the scripts' `name` use this cache. Call it after the engine has described `Object`.
    static void Describe();

    /// Components have the name of their object. The result is valid until the next call.
    const std::string& GetObjectName(const Object& obj);
    void SetObjectName(Object& obj, std::string name);

private:
    friend class Singleton<ObjectNameMgr>;
    static constexpr int slotCount = 8192;
    ObjectNameMgr() { slotIndexDic.reserve(slotCount); }

    std::unordered_map<ObjectId, int> slotIndexDic;
    std::array<std::string, slotCount> nameSlots;
    int curSlotIndex = 0;    // the next one; when all are used it starts over
};

}    // namespace client
