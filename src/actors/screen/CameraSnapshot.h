#pragma once

#include "core/Client.h"
#include "engine/graphics/components/Camera.h"
#include "engine/ui/graphics/RawImage.h"
#include "render/features/screen/Blur.h"
#include "render/features/screen/Grab.h"

namespace client {

/// Stands on the camera of the world. While a screen covers everything, it shows the world as it was behind that screen, and the
/// camera rests:
///     snapshot:SnapShot()          -- onto "GameRoot/UILayer/SnapShotBackground", blurred
///     snapshot:DelSnapShotImg()    -- the world is back
class CameraSnapshot final : public Component {
public:
    static void Describe();

    void SnapShot();
    void DelSnapShotImg();

    void OnCreated() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    bool isSnapShoting = false;
    int nextStopRender = 0;    // frames since the snapshot: the camera draws it before it rests
    Ref<Camera> camera;
    bool wasCameraOn = false;    // or a cutscene has the picture, and the world stays off
    Ref<RawImage> snapshotImg;
    Ref<RenderTexture> renderTexture;    // the next snapshot takes it again
    Blur blur;
    Grab grab;
    bool needBlur = true;    // off: the next one is sharp
};

}    // namespace client
