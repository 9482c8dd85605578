#pragma once

#include "core/Client.h"

namespace engine {
class SceneObject;
}

namespace client {

/// Records what is clicked.
class WebGLAutomatedProfile {
public:
    static void TrackClick(SceneObject* /*target*/) {}
};

}    // namespace client
