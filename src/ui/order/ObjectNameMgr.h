#pragma once

#include <array>
#include <string>
#include <unordered_map>

#include "core/util/Singleton.h"
#include "engine/object/Object.h"

namespace client {

/// Knows the names of the objects that were asked for last. Scripts read and write each object's `name` through it.
///     ObjectNameMgr::Instance().GetObjectName(object)
/// So a name that C++ code changes past it may reach the scripts late: call `SetObjectName` where that matters.
class ObjectNameMgr final : public Singleton<ObjectNameMgr> {
public:
    /// Gives the scripts' `name` this way. The engine's description of objects must be there.
    static void Describe();

    /// Components have the name of their object. The answer holds until the next call.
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
