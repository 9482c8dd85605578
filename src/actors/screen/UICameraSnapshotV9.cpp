/*
 * Captures a camera's picture into a temporary texture by adding a render feature for a short
 * time. The blurred path starts in `SnapShot` and ends in `OnFrame` after a count of frames; the
 * sharp path starts in `GetGrabTex` and ends in a routine at the end of the frame. Both change a
 * shared count of pending snapshots, so each added feature has to be matched by one removal, which
 * the two enable flags ensure. The textures outlive the features, until they are released by a
 * call or with the component.
 */
#include "actors/screen/UICameraSnapshotV9.h"

#include "core/schedule/Scheduler.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"
#include "render/features/DrawPass.h"
#include "render/features/Features.h"
#include "render/targets/RenderTextures.h"

namespace client {
namespace {

TextureFormat GetPictureFormat() { return RenderTextures::GetRenderTextureFormat(ColorRtForamt::RGB565, false); }

/// While any snapshot is pending, of whatever camera, the world's pass draws only the renderers on `pictureLayer`.
void CountPictures(int change) {
    // Shared by all instances, so the mask is lifted only by the last one: with two pending, one
    // removal leaves 1 and the mask stays.
    static int count = 0;
    count += change;
    DrawPass::SetOverridRenderLayerMask(count > 0 ? UICameraSnapshotV9::pictureLayer : 0);
}

}    // namespace

void UICameraSnapshotV9::Describe() {
    Description<UICameraSnapshotV9>("UICameraSnapshotV9")
        .Base<Component>()
        .Stored("gaussianMaxRadius", &UICameraSnapshotV9::gaussianMaxRadius)
        .Stored("iteration", &UICameraSnapshotV9::iteration)
        .Stored("rtSise", &UICameraSnapshotV9::rtSise)
        .Stored("cameraTagFlag", &UICameraSnapshotV9::cameraTagFlag)
        .Method("SetCloseMainCameraFunc", &UICameraSnapshotV9::SetCloseMainCameraFunc)
        .Method("SnapShot", &UICameraSnapshotV9::SnapShot)
        .Method("GetGrabTex", &UICameraSnapshotV9::GetGrabTex)
        .Method("DelSnapShotImg", &UICameraSnapshotV9::DelSnapShotImg)
        .Method("DelGrabImg", &UICameraSnapshotV9::DelGrabImg);
}

void UICameraSnapshotV9::OnCreated() {
    camera = owner.GetComponent<Camera>();
    blur.emplace(owner.tag);
    grab.emplace(owner.tag);
    blur->SetValueAll(gaussianMaxRadius, iteration);
    // These two tags override the stored flag; with another tag the stored value is kept.
    if (owner.tag == "MainCamera") cameraTagFlag = CameraTagFlag::MainCamera;
    if (owner.tag == "UICamera") cameraTagFlag = CameraTagFlag::UICamera;
}

// ---- Blurred -----------------------------------------------------------------------------------------------------

void UICameraSnapshotV9::SnapShot(RawImage* blurRT) {
    // An existing texture is reused, so a changed `rtSise` has no effect on its size until
    // `DelSnapShotImg` was called.
    if (!blurTexture) {
        const RenderTextures::Size size = RenderTextures::GetRenderTextureSize(rtSise);
        blurTexture = RenderTextures::GetTemporary(size.width, size.height, 0, GetPictureFormat());
    }
    EnableBlurV9();
    if (blurRT) blurRT->SetTexture(blurTexture);
}

void UICameraSnapshotV9::EnableBlurV9() {
    if (enableBlur || !blur) return;
    blur->SetIsUseOverrideIntermediate(true);
    blur->SetOverrideDestRt(blurTexture, rtSise);
    CountPictures(1);
    Features::Instance().AddFeature(&*blur, cameraTagFlag, PassEvent::AfterRenderingTransparents, false, nullptr, true);
    enableBlur = true;
    nextStopRender = 0;    // the last run may have been stopped before its end
}

void UICameraSnapshotV9::OnFrame() {
    // The counter is 0 in the first call after enabling and 1 in the second, which goes on. The
    // rendering between the two calls fills the texture.
    if (!enableBlur || !camera || nextStopRender++ != 1) return;
    TryRemoveBlurV9();
    nextStopRender = 0;
    if (owner.tag == "MainCamera") TryCloseMainCamera();
}

void UICameraSnapshotV9::TryRemoveBlurV9() {
    // The count goes down once for each enabling, even if `OnFrame`, `OnDisabled` and
    // `OnDestroyed` all come here.
    if (!std::exchange(enableBlur, false)) return;
    Features::Instance().RemoveFeature(&*blur);
    CountPictures(-1);
}

void UICameraSnapshotV9::TryCloseMainCamera() const {
    const lua::Function close = tryCloseMainCamera;    // a copy, as the callback may destroy this component
    if (close) close.Call<void>();
}

void UICameraSnapshotV9::DelSnapShotImg() { RenderTextures::ReleaseTemporary(std::exchange(blurTexture, {})); }

// ---- Sharp -------------------------------------------------------------------------------------------------------

Ref<Texture> UICameraSnapshotV9::GetGrabTex(const lua::Function& OnGrabCallBack, int width, int height) {
    // The size counts only while there is no texture: after 512x256, a request for 1024x512 still
    // returns the first texture.
    if (!grabTexture) grabTexture = RenderTextures::GetTemporary(width, height, 0, GetPictureFormat());
    EnableGrabV9();
    Scheduler::RunRoutine(TellGrab(this, OnGrabCallBack));
    return grabTexture;
}

Routine UICameraSnapshotV9::TellGrab(Ref<UICameraSnapshotV9> self, lua::Function callback) {
    co_await EndOfFrame();
    // The component may be gone after the wait. Otherwise the first routine of the frame clears
    // `enableGrab`, and the later ones end here.
    if (!self || !self->enableGrab) co_return;
    // Removed before the callback: if that throws, most of the world would otherwise stay invisible.
    self->RemoveGrabV9();
    if (callback) callback.Call<void>(Ref<Texture>(self->grabTexture));
}

void UICameraSnapshotV9::EnableGrabV9() {
    if (enableGrab || !grab) return;
    grab->SetOverrideDestRt(grabTexture);
    CountPictures(1);
    Features::Instance().AddFeature(&*grab, cameraTagFlag, PassEvent::AfterRenderingTransparents, false);
    enableGrab = true;
}

void UICameraSnapshotV9::RemoveGrabV9() {
    if (!std::exchange(enableGrab, false)) return;
    Features::Instance().RemoveFeature(&*grab);
    CountPictures(-1);
}

void UICameraSnapshotV9::DelGrabImg() { RenderTextures::ReleaseTemporary(std::exchange(grabTexture, {})); }

void UICameraSnapshotV9::OnDestroyed() {
    // The features are removed before the textures into which they draw are released.
    TryRemoveBlurV9();
    RemoveGrabV9();
    DelSnapShotImg();
    DelGrabImg();
    tryCloseMainCamera = {};
}

}    // namespace client
