#pragma once

#include "core/Client.h"
#include "engine/graphics/components/Camera.h"

namespace client {

/// Scales a backdrop in front of a camera, on whose object or below which it stands, so that it fills any screen at any field of view.
class ScreenAdaptive final : public Component {
public:
    static void Describe();
    bool AutoUpdate = false;    // every frame, for a camera that zooms or a window that changes
    void CalcScale();
    void OnStart() override;
    void OnLateFrame() override;

private:
    // What the backdrop was made for.
    Vector2 RawSize{0.0f};
    float RawFieldOfView = 60;
    Ref<Camera> m_Camera;
    Vector3 m_OriginalScale{1.0f};
};

}    // namespace client
