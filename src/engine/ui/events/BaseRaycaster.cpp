/*
 * Keeps the list of enabled raycasters and tests the graphics of a canvas against the ray through
 * a pointer. Each graphic passes a chain of tests, and those that remain are appended to the
 * caller's list with the data needed to order them. Sorting across canvases is left to
 * `EventSystem::RaycastAll`, so results from here are not final.
 */
#include "engine/ui/events/BaseRaycaster.h"

#include <algorithm>

#include "engine/base/ListPool.h"
#include "engine/object/Describe.h"
#include "engine/ui/RectUtility.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/graphics/SrpGraphic.h"

namespace engine {
namespace {

std::vector<BaseRaycaster*> runningRaycasters;

}    // namespace

void BaseRaycaster::Describe() {
    Description<BaseRaycaster>("BaseRaycaster").Base<UIBehaviour>().Property("eventCamera", &BaseRaycaster::GetEventCamera);
}

const std::vector<BaseRaycaster*>& BaseRaycaster::All() { return runningRaycasters; }
void BaseRaycaster::OnEnabled() { runningRaycasters.push_back(this); }
void BaseRaycaster::OnDisabled() { std::erase(runningRaycasters, this); }

void GraphicRaycaster::Describe() {
    Description<GraphicRaycaster>("GraphicRaycaster")
        .Base<BaseRaycaster>()
        .OnePerObject()
        .Needs<Canvas>()
        .Field("ignoreReversedGraphics", &GraphicRaycaster::isIgnoringReversed);
}

Camera* GraphicRaycaster::GetEventCamera() const {
    const auto* canvas = owner.GetComponent<Canvas>();
    return canvas ? canvas->GetEventCamera() : nullptr;
}

void GraphicRaycaster::Raycast(PointerEventData& data, std::vector<RaycastResult>& results) {
    auto* canvas = owner.GetComponent<Canvas>();
    // A disabled canvas adds nothing, and results already gathered from other raycasters stay in
    // the list.
    if (!canvas || !canvas->IsActiveAndEnabled()) return;
    Camera* camera = canvas->GetEventCamera();
    const Ray ray = ScreenPointToRay(data.position, camera);
    const auto graphics = ListPool<Graphic*>::CopyOf(canvas->GetGraphics());    // a graphic's own test may change the order
    // Goes from the last graphic to the first. The stable sort in `EventSystem::RaycastAll` keeps
    // this order among hits that compare equal.
    for (auto each = graphics.rbegin(); each != graphics.rend(); ++each) {
        Graphic& graphic = **each;
        if (!graphic.isRaycastTarget || graphic.GetRenderer().IsCulled()) continue;
        if (graphic.srpGraphic && !graphic.srpGraphic->IsShown()) continue;
        const RectTransform& rect = *graphic.GetRectTransform();
        if (!RectangleContainsRay(rect, ray)) continue;
        const Matrix4& matrix = rect.GetLocalToWorld();
        // The first two matrix columns are the rectangle's x and y axes in the world, so their
        // cross product is its normal. Unrotated, that is (0, 0, 1), and a ray along +z gives a
        // positive dot product. Turned by 180 degrees about y, the normal is (0, 0, -1) and the
        // graphic is skipped, as is one seen exactly edge-on.
        const Vector3 front = glm::cross(Vector3(matrix[0]), Vector3(matrix[1]));
        if (isIgnoringReversed && glm::dot(front, ray.direction) <= 0) continue;
        if (!graphic.AcceptsRay(data.position, camera)) continue;

        RaycastResult result;
        ScreenPointToWorldPointInRectangle(rect, data.position, camera, result.worldPosition);
        result.sceneObject = &graphic.owner;
        result.module = this;
        result.camera = camera;
        // Without a camera there is no point to measure from, so such hits tie at 0 and other
        // criteria must order them.
        result.distance = camera ? glm::distance(camera->GetTransform().GetPosition(), result.worldPosition) : 0;
        result.depth = graphic.GetDepth();
        result.sortingOrder = graphic.srpGraphic ? graphic.GetOverrideCanvasOrder() : canvas->GetSortingOrder();
        result.screenPosition = data.position;
        results.push_back(std::move(result));
    }
}

}    // namespace engine
