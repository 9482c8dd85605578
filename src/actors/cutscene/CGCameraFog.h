#pragma once

#include "core/Client.h"
#include "engine/graphics/RenderSettings.h"
#include "engine/object/Component.h"

namespace client {

/// Gives the scene the fog of a cutscene while it is enabled.
class CGCameraFog final : public Component {
public:
    static void Describe();

    Color color;
    FogMode mode = FogMode::Linear;
    float start = 0, end = 0;

    void OnEnabled() override;
    void OnDisabled() override;

private:
    // The scene's own.
    Color oldColor;
    FogMode oldFogMode = FogMode::Linear;
    float oldStart = 0, oldEnd = 0;
};

}    // namespace client
