#pragma once

#include "core/Client.h"
#include "engine/object/Component.h"

namespace client {

/// Marks an object whose children leave trails.
class TrailRendererController final : public Component {
public:
    static void Describe();
};

}    // namespace client
