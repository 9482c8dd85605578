#pragma once

#include "core/Client.h"
#include "engine/object/SceneObject.h"

namespace client {

/// Where effects in the world would share sorting orders by name. Nothing does so: what is attached to figures keeps its own.
class EffectOrderGroup {
public:
    static void OnGameStop() {}
    /// Attached objects call it when they are created.
    static void RefreshRenderOrder(SceneObject& /*effectObj*/) {}
};

}    // namespace client
