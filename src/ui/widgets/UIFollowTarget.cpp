/*
 * Projects the position of the target to the screen with the game camera, and from there onto the
 * plane of the element with the camera of the canvas. `SyncPosition` does this at the start and in
 * each late frame, and moves nothing until target, canvas, camera and the rectangle from
 * `OnCreated` are all there.
 */
#include "ui/widgets/UIFollowTarget.h"

#include "core/FrameOrder.h"
#include "engine/object/Describe.h"
#include "engine/ui/RectUtility.h"

namespace client {

void UIFollowTarget::Describe() {
    Description<UIFollowTarget>("UIFollowTarget")
        .Base<Component>()
        .FrameOrder(frameOrder::observer)
        .Stored("kind", &UIFollowTarget::type)    // in files "type" names the component
        .Field("Target", &UIFollowTarget::target)
        .Field("Camera", &UIFollowTarget::gameCamera)
        .Field("Canvas", &UIFollowTarget::canvas)
        .StaticVariable("StopType", &StopType)
        .Static("CalculateScreenPosition", &UIFollowTarget::CalculateScreenPosition)
        .Method("SyncPosition", &UIFollowTarget::SyncPosition);
}

void UIFollowTarget::OnCreated() { ownRect = As<RectTransform>(&GetTransform()); }

Vector3 UIFollowTarget::CalculateScreenPosition(Vector3 position, const Camera& camera, const Canvas& canvas,
                                                const RectTransform& transform) {
    const Camera* eye = canvas.GetMode() == CanvasMode::Overlay ? nullptr : canvas.GetWorldCamera().Get();
    Vector3 place(0.0f);
    ScreenPointToWorldPointInRectangle(transform, WorldToScreenPoint(&camera, position), eye, place);
    return place;
}

void UIFollowTarget::SyncPosition() {
    if (!gameCamera) gameCamera = Camera::Main();
    // An element of kind 4 stops when `StopType` is 6, since they share bit 4. Kind 0 shares no
    // bit and is not stopped.
    if (!target || !canvas || !gameCamera || !ownRect || (type & StopType) != 0) return;
    const Vector3 place = CalculateScreenPosition(target->GetPosition(), *gameCamera, *canvas, *ownRect);
    // Elements that have not moved need no redraw. The version changes when other code, or a parent, moves the element.
    if (!IsFinite(place) || (place == lastPlace && ownRect->GetVersion() == lastVersion)) return;
    ownRect->SetPosition(place);
    lastPlace = place;
    // Read after the move, or a version changed by this very move would look like a foreign one in
    // the next frame.
    lastVersion = ownRect->GetVersion();
}

}    // namespace client
