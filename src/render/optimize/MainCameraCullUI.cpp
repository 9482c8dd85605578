#include "render/optimize/MainCameraCullUI.h"

#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "render/optimize/MainCamerCullUIs.h"
#include "render/pipeline/Cameras.h"

namespace client {

void MainCameraCullUI::Describe() { Description<MainCameraCullUI>("MainCameraCullUI").Base<Component>(); }

void MainCameraCullUI::OnCreated() {
    MainCamerCullUIs::AddCullUI(*this);
    OnFrame();    // otherwise the canvas would show for one frame
}

void MainCameraCullUI::OnFrame() {
    const bool hides = forceRenderingOff || !Cameras::IsMainCameraEnable();
    if (hides == isHidden) return;
    isHidden = hides;
    if (CanvasGroup* group = owner.GetComponent<CanvasGroup>()) group->SetAlpha(hides ? 0.0f : 1.0f);
}

void MainCameraCullUI::OnDestroyed() { MainCamerCullUIs::RemoveCullUI(*this); }

}    // namespace client
