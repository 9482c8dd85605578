#pragma once

#include "core/Client.h"
#include "engine/object/Component.h"

namespace client {

/// Hides the canvas on its object while there is no main camera, by setting the alpha of its canvas group to 0.
class MainCameraCullUI final : public Component {
public:
    static void Describe();

    /// Hides the canvas even if there is a main camera.
    bool forceRenderingOff = false;

    void OnCreated() override;
    void OnLateFrame() override;
    void OnDestroyed() override;

private:
    static bool IsWorldShown();

    bool isHidden = false;
};

}    // namespace client
