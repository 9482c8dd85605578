#pragma once

#include "engine/object/Component.h"

namespace engine {

/// The player's ears, at the position of the scene object. If several are enabled, the one enabled last is used.
class AudioListener final : public Component {
public:
    static void Describe();

    /// Null when no listener is enabled.
    static const AudioListener* GetCurrent();

    void OnEnabled() override;
    void OnDisabled() override;
};

}    // namespace engine
