#pragma once

#include "core/Client.h"
#include "engine/object/Component.h"

namespace client {

/// Shows its front to the main camera, as a picture or a text needs it.
class Billboard final : public Component {
public:
    static void Describe();

    enum class Axis {
        up,          // it stands upright and only turns
        billboard    // it lies in the plane of the picture
    };
    Axis axis = Axis::up;

    void OnLateFrame() override;
};

}    // namespace client
