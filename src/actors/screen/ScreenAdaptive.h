#pragma once

#include "core/Client.h"
#include "engine/graphics/components/Camera.h"

namespace client {

/// Scales a backdrop so that it fills the screen at any size and field of view. It is on the camera's object or below it.
class ScreenAdaptive final : public Component {
public:
    static void Describe();
    bool AutoUpdate = false;    // updates every frame, for a camera that zooms or a window that is resized
    void CalcScale();
    void OnStart() override;
    void OnLateFrame() override;

private:
    // The screen size and the field of view for which the backdrop was made.
    Vector2 RawSize{0.0f};
    float RawFieldOfView = 60;
    Ref<Camera> m_Camera;
    Vector3 m_OriginalScale{1.0f};
};

}    // namespace client
