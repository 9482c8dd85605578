/*
 * Computes the rectangle and local position of a UI element from its anchors, pivot, anchored
 * position and size delta within the parent's rectangle. The setters store their values and call
 * `Settle`. It lets `Place` update this element and, if the rectangle changed, its children, then
 * marks the layout and has `TellChanged` notify the components. Listeners run only after `Place`
 * has finished, so they see the whole subtree in its new state.
 */
#include "engine/ui/RectTransform.h"

#include "engine/base/ListPool.h"
#include "engine/base/MainThread.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"
#include "engine/ui/UIBehaviour.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/layout/Layout.h"

namespace engine {
namespace {

std::vector<Vector3> ToList(const std::array<Vector3, 4>& corners) { return {corners.begin(), corners.end()}; }

}    // namespace

void RectTransform::Describe() {
    DescribeEnum<RectAxis>("RectTransform.Axis", {{"Horizontal", RectAxis::Horizontal}, {"Vertical", RectAxis::Vertical}});
    DescribeEnum<RectEdge>(
        "RectTransform.Edge",
        {{"Left", RectEdge::Left}, {"Right", RectEdge::Right}, {"Top", RectEdge::Top}, {"Bottom", RectEdge::Bottom}});
    // `rect` has a getter but no setter, because `Place` derives it from the other values.
    Description<RectTransform>("RectTransform")
        .Base<Transform>()
        .OnePerObject()
        .Field("anchorMin", &RectTransform::anchorMin, &RectTransform::SetAnchorMin)
        .Field("anchorMax", &RectTransform::anchorMax, &RectTransform::SetAnchorMax)
        .Field("pivot", &RectTransform::pivot, &RectTransform::SetPivot)
        .Field("anchoredPosition", &RectTransform::anchoredPosition, &RectTransform::SetAnchoredPosition)
        .Field("sizeDelta", &RectTransform::sizeDelta, &RectTransform::SetSizeDelta)
        .Property("offsetMin", &RectTransform::GetOffsetMin, &RectTransform::SetOffsetMin)
        .Property("offsetMax", &RectTransform::GetOffsetMax, &RectTransform::SetOffsetMax)
        .Property("rect", &RectTransform::GetRect)
        .Method("GetWorldCorners", [](RectTransform& self) { return ToList(self.GetWorldCorners()); })
        .Method("GetLocalCorners", [](RectTransform& self) { return ToList(self.GetLocalCorners()); })
        .Method("SetSizeWithCurrentAnchors", &RectTransform::SetSizeWithCurrentAnchors)
        .Method("SetInsetAndSizeFromParentEdge", &RectTransform::SetInsetAndSizeFromParentEdge);
}

// Null for an object without a parent and for a parent with a plain `Transform`. `Place` then uses
// an empty frame, so only `sizeDelta` sets the size.
RectTransform* RectTransform::GetParentRect() const {
    const SceneObject* parent = owner.GetParent();
    return parent ? As<RectTransform>(&parent->GetTransform()) : nullptr;
}

// `rect` is relative to the pivot, and adding the local position moves it into the parent's space.
// Rotation and scale are not considered.
Rectangle RectTransform::GetRectInParent() const {
    return {rect.x + localPosition.x, rect.y + localPosition.y, rect.width, rect.height};
}

// Starts at the bottom left and goes on to the top left, top right and bottom right.
std::array<Vector3, 4> RectTransform::GetLocalCorners() const {
    return {Vector3(rect.x, rect.y, 0), {rect.x, rect.Top(), 0}, {rect.Right(), rect.Top(), 0}, {rect.Right(), rect.y, 0}};
}

std::array<Vector3, 4> RectTransform::GetWorldCorners() const {
    std::array<Vector3, 4> corners = GetLocalCorners();
    for (Vector3& corner : corners) corner = TransformPoint(corner);
    return corners;
}

void RectTransform::SetAnchors(Vector2 min, Vector2 max) {
    if (anchorMin == min && anchorMax == max) return;
    anchorMin = min;
    anchorMax = max;
    Settle(false);
}

// The offsets are the distances of the lower left and upper right corners from their anchors. With
// a pivot of 0.5, offsets of 2 and -2 give a size delta of -4 and a position of 2 - 4 * 0.5 = 0.
void RectTransform::SetOffsets(Vector2 min, Vector2 max) {
    const Vector2 size = max - min, position = min + size * pivot;
    if (sizeDelta == size && anchoredPosition == position) return;
    sizeDelta = size;
    anchoredPosition = position;
    Settle(false);
}

void RectTransform::SetSizeWithCurrentAnchors(RectAxis axis, float size) {
    const int i = static_cast<int>(axis);
    const RectTransform* parent = GetParentRect();
    Vector2 delta = sizeDelta;
    // Solves size = parent size * anchor span + delta for the delta. For a size of 150 in a parent
    // of 200, anchors at 0 and 1 give -50, and anchors at 0.25 and 0.75 give 50.
    delta[i] = size - (parent ? parent->GetSize()[i] * (anchorMax[i] - anchorMin[i]) : 0);
    SetSizeDelta(delta);
}

void RectTransform::SetInsetAndSizeFromParentEdge(RectEdge edge, float inset, float size) {
    // Index 0 is x and 1 is y.
    const int i = edge == RectEdge::Top || edge == RectEdge::Bottom;
    const bool isFarEdge = edge == RectEdge::Right || edge == RectEdge::Top;
    const float anchor = isFarEdge ? 1.0f : 0.0f;
    // Measured from the edge to the pivot. An inset of 10, a size of 100 and a pivot of 0.5 give
    // 60 from the left edge or -60 from the right one.
    const float position = isFarEdge ? -inset - size * (1 - pivot[i]) : inset + size * pivot[i];
    if (anchorMin[i] == anchor && anchorMax[i] == anchor && sizeDelta[i] == size && anchoredPosition[i] == position) return;
    // With both anchors on the edge, the parent's size no longer affects the element's size on
    // this axis.
    anchorMin[i] = anchorMax[i] = anchor;
    sizeDelta[i] = size;
    anchoredPosition[i] = position;
    Settle(false);
}

void RectTransform::SetPlace(Vector2 fromTopLeft, Vector2 size) {
    const Vector2 topLeft{0, 1};
    // The y axis points up, so places below the top edge are negative. A place of (10, 20) with a
    // size of (100, 30) and a centered pivot gives (60, -35).
    const Vector2 position{fromTopLeft.x + size.x * pivot.x, -fromTopLeft.y - size.y * (1 - pivot.y)};
    if (anchorMin == topLeft && anchorMax == topLeft && sizeDelta == size && anchoredPosition == position) return;
    anchorMin = anchorMax = topLeft;
    sizeDelta = size;
    anchoredPosition = position;
    Settle(false);
}

void RectTransform::OnLoaded() {
    // Derives the rectangle from the loaded values before the base class goes on.
    Settle(false);
    Transform::OnLoaded();
}

void RectTransform::OnChildrenChanged() { Canvas::MarkOrderChanged(owner); }

void RectTransform::Change(Vector2& field, Vector2 value) {
    // Don't report equal values: listeners set sizes themselves, which would never end.
    if (field == value) return;
    field = value;
    Settle(false);
}

void RectTransform::Settle(bool keepsPlace) {
    // Taken anew for each call, because listeners may set sizes and get back here while this list
    // is still in use.
    auto changed = ListPool<Ref<RectTransform>>::Get();
    Place(keepsPlace, changed);
    // A mere move ends here: listeners hear only about changed rectangles.
    if (changed.empty()) return;
    // A layout rebuild sets rectangles itself, and marking them then would request another
    // rebuild.
    if (owner.IsActive() && !LayoutRebuilder::IsRebuilding()) LayoutRebuilder::MarkLayoutForRebuild(*this);
    TellChanged(changed);
}

void RectTransform::Place(bool keepsPlace, std::vector<Ref<RectTransform>>& changed) {
    const RectTransform* parent = GetParentRect();
    const Rectangle frame = parent ? parent->rect : Rectangle();
    const Vector2 span = anchorMax - anchorMin;
    // The point between the anchors that the pivot refers to. In a frame from -100 to 100, anchors
    // at 0 and 1 with a pivot of 0.25 give -100 + 200 * 0.25 = -50.
    const Vector2 anchor = frame.Position() + frame.Size() * (anchorMin + span * pivot);
    // Either the local position stays and the anchored position is adapted to it, or the other way
    // round. The size follows the anchors in both cases.
    if (keepsPlace) {
        anchoredPosition = Vector2(localPosition) - anchor;
    } else if (const Vector2 position = anchor + anchoredPosition; position != Vector2(localPosition)) {
        localPosition = Vector3(position, localPosition.z);
        MarkDirty();    // for each moved element below, too: a canvas compares their versions with its own
    }

    const Vector2 size = frame.Size() * span + sizeDelta;
    const Rectangle newRect{-pivot.x * size.x, -pivot.y * size.y, size.x, size.y};
    // Children depend on this rectangle alone, so an equal one ends the recursion. It has to be
    // stored before the loop, because each child reads it from its parent.
    if (rect == newRect) return;
    rect = newRect;
    changed.emplace_back(this);
    for (SceneObject* child : owner.GetChildren())
        if (auto* childRect = As<RectTransform>(&child->GetTransform())) childRect->Place(false, changed);
}

void RectTransform::TellChanged(const std::vector<Ref<RectTransform>>& changed) {
    for (const Ref<RectTransform>& each : changed) {
        if (!each || !each->owner.IsActive()) continue;
        const std::vector<Component*>& components = each->owner.GetComponents();
        // A listener may destroy the element or change its components, so the reference and the
        // size are checked in each round, and an index is used instead of an iterator. `Guarded`
        // keeps one failing listener from stopping the others.
        for (std::size_t i = 0; each && i < components.size(); ++i) {
            auto* listener = As<UIBehaviour>(components[i]);
            if (listener && listener->IsActiveAndEnabled()) Guarded("Rectangle changed", [&] { listener->OnRectChanged(); });
        }
    }
}

}    // namespace engine
