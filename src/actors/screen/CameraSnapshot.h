#pragma once

#include "core/Client.h"
#include "engine/graphics/components/Camera.h"
#include "engine/ui/graphics/RawImage.h"
#include "render/features/screen/Blur.h"
#include "render/features/screen/Grab.h"

namespace client {

/// A component of the world's camera. While a screen covers the whole view, it shows a snapshot of the world behind that screen,
/// and turns the camera off:
///     snapshot:SnapShot()          -- onto "GameRoot/UILayer/SnapShotBackground", blurred
///     snapshot:DelSnapShotImg()    -- shows the live world again
class CameraSnapshot final : public Component {
public:
    static void Describe();

    void SnapShot();
    void DelSnapShotImg();

    void OnCreated() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    bool FitPicture();

    bool isSnapShoting = false;
    int nextStopRender = 0;    // frames since the camera was told to draw the snapshot; it is then turned off
    Ref<Camera> camera;
    bool wasCameraOn = false;    // false during a cutscene, for example; the camera then stays off
    Ref<RawImage> snapshotImg;
    Ref<RenderTexture> renderTexture;    // kept for the next snapshot
    Blur blur;
    Grab grab;
    bool needBlur = true;    // false: the next snapshot is not blurred
};

}    // namespace client
