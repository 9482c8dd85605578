#include "actors/screen/CameraSnapshot.h"

#include "engine/object/Describe.h"
#include "engine/object/Scene.h"
#include "engine/ui/RectTransform.h"
#include "render/features/Features.h"
#include "render/pipeline/Cameras.h"
#include "render/targets/RenderTextures.h"

namespace client {

namespace {

/// A format without alpha. Smoke and similar effects leave an alpha below 1, and objects behind the snapshot would show through.
TextureFormat GetSnapshotFormat() { return RenderTextures::GetRenderTextureFormat(ColorRtForamt::RGB111110Float, false); }

}    // namespace

void CameraSnapshot::Describe() {
    Description<CameraSnapshot>("CameraSnapshot")
        .Base<Component>()
        .Stored("needBlur", &CameraSnapshot::needBlur)
        .Method("SnapShot", &CameraSnapshot::SnapShot)
        .Method("DelSnapShotImg", &CameraSnapshot::DelSnapShotImg);
}

void CameraSnapshot::OnCreated() { camera = owner.GetComponent<Camera>(); }

void CameraSnapshot::SnapShot() {
    if (std::exchange(isSnapShoting, true)) return;
    wasCameraOn = camera && camera->IsEnabled();
    if (SceneObject* background = Scene::Find("GameRoot/UILayer/SnapShotBackground")) {
        // The image may still exist from an earlier camera.
        if (!snapshotImg) snapshotImg = background->GetOrAddComponent<RawImage>();
        FitPicture();
    }
    if (!camera || !renderTexture || !snapshotImg) return;
    nextStopRender = 0;
    snapshotImg->SetTexture(renderTexture);
    snapshotImg->SetEnabled(true);
    if (std::exchange(needBlur, true))
        Features::Instance().AddFeature(&blur, Cameras::mainCamera(), PassEvent::AfterRenderingTransparents, false);
    else
        Features::Instance().AddFeature(&grab, Cameras::mainCamera(), PassEvent::AfterRenderingTransparents, false);
}

/// Gives the picture the size of the image on the screen. Returns false if it had this size before.
bool CameraSnapshot::FitPicture() {
    const auto* place = As<RectTransform>(&snapshotImg->GetTransform());
    const Vector2 size = place ? place->GetRect().Size() : Vector2();
    const RenderTextureDescription wanted{TruncateToInt(size.x), TruncateToInt(size.y), GetSnapshotFormat()};
    if (wanted.width <= 0 || wanted.height <= 0) return false;
    if (renderTexture && renderTexture->GetDescription() == wanted.Rounded()) return false;
    RenderTexturePool::Return(renderTexture);
    renderTexture = RenderTexturePool::Take(wanted);
    blur.SetOverrideDestRt(renderTexture);
    grab.SetOverrideDestRt(renderTexture);
    return true;
}

void CameraSnapshot::OnFrame() {
    if (!isSnapShoting || !camera) return;
    if (renderTexture && snapshotImg && snapshotImg->GetTexture() == renderTexture && FitPicture()) {
        // The phone was turned, so the camera must draw the world again.
        snapshotImg->SetTexture(renderTexture);
        camera->SetEnabled(wasCameraOn);
        nextStopRender = 0;
    }
    if (nextStopRender++ == 1) camera->SetEnabled(false);
}

void CameraSnapshot::DelSnapShotImg() {
    if (!std::exchange(isSnapShoting, false)) return;
    nextStopRender = 0;
    if (camera && wasCameraOn) camera->SetEnabled(true);
    Features::Instance().RemoveFeature(&blur);
    Features::Instance().RemoveFeature(&grab);
    if (!snapshotImg || snapshotImg->GetTexture() != renderTexture) return;    // it shows another camera's snapshot by now
    snapshotImg->SetTexture(nullptr);
    snapshotImg->SetEnabled(false);
}

void CameraSnapshot::OnDestroyed() {
    DelSnapShotImg();    // the texture returns to the pool, so nothing may show it any more
    RenderTexturePool::Return(std::exchange(renderTexture, {}));
}

}    // namespace client
