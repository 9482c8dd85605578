#include "render/optimize/MainCameraCullUI.h"

#include <algorithm>

#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "render/optimize/MainCamerCullUIs.h"
#include "render/pipeline/Cameras.h"

namespace client {

void MainCameraCullUI::Describe() { Description<MainCameraCullUI>("MainCameraCullUI").Base<Component>(); }

void MainCameraCullUI::OnCreated() {
    MainCamerCullUIs::AddCullUI(*this);
    OnLateFrame();    // otherwise the canvas would show for one frame
}

/// Whether this frame will show the world. `Cameras` still has the cameras of the last frame.
bool MainCameraCullUI::IsWorldShown() {
    return std::ranges::any_of(Camera::All(), [](const Camera* camera) {
        return Cameras::GetCameraTag(camera) == CameraTag::MainCamera && !camera->target;
    });
}

void MainCameraCullUI::OnLateFrame() {
    const bool hides = forceRenderingOff || !IsWorldShown();
    if (hides == isHidden) return;
    isHidden = hides;
    if (CanvasGroup* group = owner.GetComponent<CanvasGroup>()) group->SetAlpha(hides ? 0.0f : 1.0f);
}

void MainCameraCullUI::OnDestroyed() { MainCamerCullUIs::RemoveCullUI(*this); }

}    // namespace client
