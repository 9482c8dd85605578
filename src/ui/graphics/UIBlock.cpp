/*
 * Describes two invisible pointer blockers and decides whether a pointer hits the polygon of the
 * second one.
 */
#include "ui/graphics/UIBlock.h"

#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"
#include "engine/ui/RectUtility.h"

namespace client {

void UIBlock::Describe() { Description<UIBlock>("Zolten.UIBlock").Base<Graphic>(); }
void UIBlockPolygon::Describe() { Description<UIBlockPolygon>("Zolten.UIBlockPolygon").Base<Graphic>(); }

// Found on first use and then kept; while there is none, each call searches again.
Polygon2D* UIBlockPolygon::GetPolygon() {
    if (!polygon) polygon = owner.GetComponent<Polygon2D>();
    return polygon.Get();
}

// `GetPolygon` must come first, since it fills `polygon`.
bool UIBlockPolygon::AcceptsRay(Vector2 screenPoint, Camera* camera) {
    Vector3 point;
    return GetPolygon() && ScreenPointToWorldPointInRectangle(*GetRectTransform(), screenPoint, camera, point) &&
           polygon->Contains(point);
}

}    // namespace client
