#pragma once

#include <string>
#include <unordered_map>
#include <unordered_set>

#include "core/Client.h"
#include "engine/object/SceneObject.h"

namespace client {

/// Where effects in the world would share sorting orders by name. Nothing does so: what is attached to figures keeps its own.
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
