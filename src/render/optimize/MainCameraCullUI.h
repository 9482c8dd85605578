#pragma once

#include "core/Client.h"
#include "engine/object/Component.h"

namespace client {

/// Hides the canvas on its object, by the alpha of its canvas group, while no main camera draws the world.
class MainCameraCullUI final : public Component {
public:
    static void Describe();

    /// Hides it in any case.
    bool forceRenderingOff = false;

    void OnCreated() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    bool isHidden = false;
};

}    // namespace client
