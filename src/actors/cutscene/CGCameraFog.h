#pragma once

#include "engine/object/Component.h"
#include "render/features/environment/FogChange.h"

namespace client {

/// Gives the scene the fog of a cutscene while it is enabled.
class CGCameraFog final : public Component {
public:
    static void Describe();

    Color color;
    FogMode mode = FogMode::Linear;
    float start = 0, end = 0;

    void OnEnabled() override { change.Begin(color, mode, start, end); }
    void OnDisabled() override { change.End(); }

private:
    FogChange change;
};

}    // namespace client
