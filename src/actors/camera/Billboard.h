#pragma once

#include "core/Client.h"
#include "engine/object/Component.h"

namespace client {

/// Turns its object's front to the main camera, for pictures and texts in the world.
class Billboard final : public Component {
public:
    static void Describe();

    enum class Axis {
        up,          // stays upright and turns around the vertical axis only
        billboard    // parallel to the picture plane
    };
    Axis axis = Axis::up;

    void OnLateFrame() override;
};

}    // namespace client
