#pragma once

#include "engine/object/Component.h"

namespace engine {

/// The ears of the player, at the place of their object. Of several the one that was enabled last hears.
class AudioListener final : public Component {
public:
    static void Describe();

    /// Null when there is none.
    static const AudioListener* GetCurrent();

    void OnEnabled() override;
    void OnDisabled() override;
};

}    // namespace engine
