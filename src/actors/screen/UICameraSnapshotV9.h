#pragma once

#include <optional>

#include "core/Client.h"
#include "engine/graphics/components/Camera.h"
#include "engine/lua/Function.h"
#include "engine/ui/graphics/RawImage.h"
#include "render/features/screen/BlurNewV9.h"
#include "render/features/screen/GrabV9.h"

namespace client {

/// Takes snapshots of what its camera sees: a blurred one as the background of a screen, or a sharp one for any use.
///     snapshot:SetCloseMainCameraFunc(function() world.Hide() end)    -- called when the blurred one is finished
///     snapshot:SnapShot(background)
///     snapshot:GetGrabTex(function(picture) Save(picture) end, 512, 256)
/// Snapshots of the world contain only renderers on the rendering layer `pictureLayer`: the objects of streamed maps.
class UICameraSnapshotV9 final : public Component {
public:
    static constexpr std::uint32_t pictureLayer = 0x10000;

    static void Describe();

    void SetCloseMainCameraFunc(const lua::Function& function) { tryCloseMainCamera = function; }
    void SnapShot(RawImage* blurRT);
    /// The callback is called at the end of the frame, when the texture is filled. If this function is called several
    /// times in a frame, only the first callback is called.
    Ref<Texture> GetGrabTex(const lua::Function& OnGrabCallBack, int width, int height);
    void DelSnapShotImg();
    void DelGrabImg();

    void EnableBlurV9();
    void TryRemoveBlurV9();
    void EnableGrabV9();
    void RemoveGrabV9();
    void TryCloseMainCamera() const;

    void OnCreated() override;
    void OnFrame() override;
    void OnDisabled() override { TryRemoveBlurV9(); }
    void OnDestroyed() override;

private:
    static Routine TellGrab(Ref<UICameraSnapshotV9> self, lua::Function callback);

    int nextStopRender = 0;
    Ref<Camera> camera;
    std::optional<BlurNewV9> blur;
    std::optional<GrabV9> grab;
    Ref<RenderTexture> blurTexture, grabTexture;
    bool enableBlur = false, enableGrab = false;
    lua::Function tryCloseMainCamera;
    float gaussianMaxRadius = 1.5f;
    int iteration = 1;
    RtDimensionSize rtSise = RtDimensionSize::Percent30;
    CameraTagFlag cameraTagFlag = CameraTagFlag::Untagged;
};

}    // namespace client
