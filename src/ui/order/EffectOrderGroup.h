#pragma once

#include <string>
#include <unordered_map>
#include <unordered_set>

#include "core/Client.h"
#include "engine/object/SceneObject.h"

namespace client {

/// Meant for effects in the world that share sorting orders by name. No effect does so: attached effects keep their own orders.
class EffectOrderGroup {
public:
    static void OnGameStop();
    /// Attached objects call it when they are created.
    static void RefreshRenderOrder(SceneObject& effectObj);

    static inline int curOrder = 0;
    static inline std::unordered_map<std::string, int> groupOrder;
    static inline std::unordered_set<std::string> invalidDic;    // outlives a restart
};

}    // namespace client
