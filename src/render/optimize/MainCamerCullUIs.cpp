/*
 * Attaches a culling component to canvases created through the override canvas callback and keeps
 * a list of these components, so that one call can switch them all. The components enter and leave
 * the list themselves, in their `OnCreated` and `OnDestroyed`.
 */
#include "render/optimize/MainCamerCullUIs.h"

#include <vector>

#include "engine/object/SceneObject.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/graphics/Graphic.h"
#include "render/optimize/MainCameraCullUI.h"

namespace client {
namespace {

std::vector<MainCameraCullUI*> cullUIs;

}    // namespace

void MainCamerCullUIs::Initialize() { Graphic::createOverrideCanvasCallback = &OnCreateOverrideCanvasCallback; }
void MainCamerCullUIs::OnGameStop() { Graphic::createOverrideCanvasCallback = nullptr; }

void MainCamerCullUIs::OnCreateOverrideCanvasCallback(Canvas& canvas) {
    if (canvas.owner.GetComponent<MainCameraCullUI>()) return;
    // `MainCameraCullUI` hides its canvas through the alpha of a `CanvasGroup` and has no effect
    // without one.
    canvas.owner.GetOrAddComponent<CanvasGroup>();
    canvas.owner.AddComponent<MainCameraCullUI>();
}

// Each component applies the new value in its next `OnLateFrame`.
void MainCamerCullUIs::SetAllForceRenderingOff(bool forceRenderingOff) {
    for (MainCameraCullUI* cullUI : cullUIs) cullUI->forceRenderingOff = forceRenderingOff;
}

void MainCamerCullUIs::AddCullUI(MainCameraCullUI& cullUI) { cullUIs.push_back(&cullUI); }
void MainCamerCullUIs::RemoveCullUI(MainCameraCullUI& cullUI) { std::erase(cullUIs, &cullUI); }

}    // namespace client
