/*
 * Moves the content of a scroll view by changing its anchored position, for drags, the wheel,
 * glides and jumps of other code. `OnBeginDrag` stores where the finger and the content were,
 * `OnDrag` places the content relative to that, and `OnLateFrame` measures the speed for the glide
 * that follows. `FindOffset` supplies the limits; a jump ignores them, and `OnLateFrame` brings
 * the content back later.
 */
#include "engine/ui/controls/ScrollView.h"

#include <cmath>

#include "engine/base/Clock.h"
#include "engine/object/Describe.h"
#include "engine/ui/RectUtility.h"
#include "engine/ui/layout/Layout.h"

namespace engine {
namespace {

/// Content that is pulled over its edge resists more and more, and never moves further than the length of the view.
float RubberBand(float overstretch, float viewSize) {
    // Example: 100 units too far in a view of 100 gives (1 - 1 / 1.55) * 100, about 35. The sign
    // is kept, and the lower bound of 1 prevents a division by zero.
    return (1 - 1 / (std::abs(overstretch) * 0.55f / std::max(viewSize, 1.0f) + 1)) * viewSize * (overstretch < 0 ? -1.0f : 1.0f);
}

}    // namespace

void ScrollView::Describe() {
    DescribeEnum<ScrollMovement>("ScrollView.MovementType", {{"Unrestricted", ScrollMovement::Unrestricted},
                                                             {"Elastic", ScrollMovement::Elastic},
                                                             {"Clamped", ScrollMovement::Clamped}});
    Description<ScrollView>("ScrollView")
        .Base<UIBehaviour>()
        .OnePerObject()
        .Needs<RectTransform>()
        .Field("content", &ScrollView::content)
        .Field("viewport", &ScrollView::viewport)
        .Field("horizontal", &ScrollView::isHorizontal)
        .Field("vertical", &ScrollView::isVertical)
        .Field("movementType", &ScrollView::movement)
        .Field("elasticity", &ScrollView::elasticity)
        .Field("inertia", &ScrollView::hasInertia)
        .Field("decelerationRate", &ScrollView::decelerationRate)
        .Field("scrollSensitivity", &ScrollView::scrollSensitivity)
        .Property("velocity", &ScrollView::GetVelocity, &ScrollView::SetVelocity)
        .Property("normalizedPosition", &ScrollView::GetNormalizedPosition,
                  [](ScrollView& self, const Vector2& position) { self.SetNormalizedPosition(position); })
        .Property(
            "horizontalNormalizedPosition", [](ScrollView& self) { return self.GetNormalizedPosition().x; },
            [](ScrollView& self, float position) { self.SetNormalizedPosition(RectAxis::Horizontal, position); })
        .Property(
            "verticalNormalizedPosition", [](ScrollView& self) { return self.GetNormalizedPosition().y; },
            [](ScrollView& self, float position) { self.SetNormalizedPosition(RectAxis::Vertical, position); })
        .Part("onValueChanged", &ScrollView::onValueChanged)
        .Method("StopMovement", &ScrollView::StopMovement)
        .Method("OnBeginDrag", &ScrollView::OnBeginDrag)
        .Method("OnDrag", &ScrollView::OnDrag)
        .Method("OnEndDrag", &ScrollView::OnEndDrag);
}

RectTransform& ScrollView::GetViewRect() const { return viewport ? *viewport : *GetRectTransform(); }

Rectangle ScrollView::GetContentBounds() const {
    const RectTransform& view = GetViewRect();
    return content ? RectBounds(*content, view).value_or(view.GetRect()) : view.GetRect();
}

Vector2 ScrollView::GetNormalizedPosition() const {
    const Rectangle view = GetViewRect().GetRect(), bounds = GetContentBounds();
    Vector2 position;
    for (int axis = 0; axis < 2; ++axis) {
        // A view from 0 to 100 and content from -50 to 250 have a room of 200 and a way of 50, so
        // the position is 0.25.
        const float room = bounds.Size()[axis] - view.Size()[axis], way = view.Position()[axis] - bounds.Position()[axis];
        // Content that fits leaves nothing to divide by: it counts as 1 if it begins before the
        // view, otherwise as 0.
        position[axis] = room <= 0 ? (way > 0 ? 1.0f : 0.0f) : way / room;
    }
    return position;
}

void ScrollView::SetNormalizedPosition(Vector2 position) {
    SetNormalizedPosition(RectAxis::Horizontal, position.x);
    SetNormalizedPosition(RectAxis::Vertical, position.y);
}

void ScrollView::SetNormalizedPosition(RectAxis direction, float position) {
    if (!content) return;
    if (content->owner.IsActive()) LayoutRebuilder::RebuildMarked();    // the content may have got its children only now
    const int axis = static_cast<int>(direction);
    const Rectangle view = GetViewRect().GetRect(), bounds = GetContentBounds();
    const float room = bounds.Size()[axis] - view.Size()[axis];
    // The reverse of `GetNormalizedPosition`: with a room of 200, 0.25 puts the beginning of the
    // content 50 units before that of the view. The position isn't limited to 0 to 1 here.
    const float wanted = view.Position()[axis] - position * room, way = wanted - bounds.Position()[axis];
    if (std::abs(way) < 0.01f) return;
    Vector2 place = content->GetAnchoredPosition();
    place[axis] += way;
    PlaceContent(place);
    velocity[axis] = 0;
}

void ScrollView::PlaceContent(Vector2 anchoredPosition) {
    const Vector2 way = anchoredPosition - content->GetAnchoredPosition();
    content->SetAnchoredPosition(anchoredPosition);
    // A drag computes from `pressPosition`, so without this shift the next `OnDrag` would undo the
    // jump.
    pressPosition += way;
    jumped += way;
}

Vector2 ScrollView::FindOffset(Vector2 delta) const {
    if (movement == ScrollMovement::Unrestricted) return {0, 0};
    const Rectangle view = GetViewRect().GetRect(), bounds = GetContentBounds();
    Vector2 offset(0.0f);
    for (int axis = 0; axis < 2; ++axis) {
        if (!(axis == 0 ? isHorizontal : isVertical)) continue;
        // The ways that would align the edges. In a view from 0 to 100, content from 20 to 320
        // gives low = -20 and goes back to the left; content from -250 to 50 gives high = 50. From
        // -50 to 250 it covers the view, and the offset is 0.
        const float low = view.Position()[axis] - (bounds.Position()[axis] + delta[axis]);
        const float high =
            view.Position()[axis] + view.Size()[axis] - (bounds.Position()[axis] + bounds.Size()[axis] + delta[axis]);
        // Content that is smaller than the view rests at the left, or at the top.
        const bool isSmall = bounds.Size()[axis] <= view.Size()[axis];
        if (axis == 0)
            offset.x = low < 0 || isSmall ? low : std::max(high, 0.0f);
        else
            offset.y = high > 0 || isSmall ? high : std::min(low, 0.0f);
    }
    return offset;
}

void ScrollView::MoveContent(Vector2 position) {
    const Vector2 old = content->GetAnchoredPosition();
    if (!isHorizontal) position.x = old.x;
    if (!isVertical) position.y = old.y;
    content->SetAnchoredPosition(position);
}

void ScrollView::OnInitializePotentialDrag(PointerEventData&) { velocity = {0, 0}; }

void ScrollView::OnBeginDrag(PointerEventData& data) {
    if (data.button != InputButton::Left || !IsActiveAndEnabled() || !content) return;
    // Kept in the space of the view, as the content moves during the drag. If the point can't be
    // found, no drag begins.
    isDragging = ScreenPointToLocalPointInRectangle(GetViewRect(), data.position, data.GetPressCamera(), pressPoint);
    pressPosition = content->GetAnchoredPosition();
}

void ScrollView::OnDrag(PointerEventData& data) {
    Vector2 point;
    if (!isDragging || !content || data.button != InputButton::Left) return;
    if (!ScreenPointToLocalPointInRectangle(GetViewRect(), data.position, data.GetPressCamera(), point)) return;
    // Counted from the press and not from the last event, so the content follows the finger back
    // exactly after it was pulled over an edge.
    Vector2 position = pressPosition + point - pressPoint;
    const Vector2 offset = FindOffset(position - content->GetAnchoredPosition()), view = GetViewRect().GetSize();
    // First back to the limit, then out again by the weaker pull: 20 units too far in a view of
    // 100 leave about 10.
    position += offset;
    if (movement == ScrollMovement::Elastic)
        for (int axis = 0; axis < 2; ++axis)
            if (offset[axis] != 0) position[axis] -= RubberBand(offset[axis], view[axis]);
    MoveContent(position);
}

void ScrollView::OnEndDrag(PointerEventData& data) {
    if (data.button == InputButton::Left) isDragging = false;
}

void ScrollView::OnScroll(PointerEventData& data) {
    if (!content) return;
    // Scrolling down or to the right shows the content there. If the view only moves horizontally, scrolling down moves to the
    // right.
    Vector2 way = -data.scrollDelta;
    if (!isVertical && way.x == 0) way.x = -way.y;
    way *= scrollSensitivity;
    // Adding the offset of the same step stops the wheel at the edge, even if the movement is
    // elastic.
    MoveContent(content->GetAnchoredPosition() + way + FindOffset(way));
}

void ScrollView::OnLateFrame() {
    if (!content) return;
    const float seconds = Clock::UnscaledFrameTime();
    const Vector2 offset = FindOffset({0, 0});
    if (!isDragging && (offset != Vector2(0.0f) || velocity != Vector2(0.0f))) {
        Vector2 position = content->GetAnchoredPosition();
        for (int axis = 0; axis < 2; ++axis) {
            if (offset[axis] != 0 && movement == ScrollMovement::Elastic) {
                // The exponential makes the return independent of the frame rate: with an
                // elasticity of 0.1, a frame of 0.05 seconds covers about 63 % of the way, and so
                // do two of 0.025 together. The last half unit is done at once, as the curve would
                // never end.
                const float part = elasticity > 0 ? 1 - std::exp(-seconds * 2 / elasticity) : 1;
                position[axis] += std::abs(offset[axis]) < 0.5f ? offset[axis] : offset[axis] * part;
                velocity[axis] = 0;
            } else if (hasInertia) {
                // After half a second at 0.135 about 37 % of the speed is left. Below one unit per
                // second it becomes 0, so that this block can rest.
                velocity[axis] *= std::pow(decelerationRate, seconds);
                if (std::abs(velocity[axis]) < 1) velocity[axis] = 0;
                position[axis] += velocity[axis] * seconds;
            } else {
                velocity[axis] = 0;
            }
        }
        if (movement == ScrollMovement::Clamped) position += FindOffset(position - content->GetAnchoredPosition());
        MoveContent(position);
    }
    const Vector2 position = content->GetAnchoredPosition();
    if (isDragging && hasInertia && seconds > 0) {
        // Smooths the speed for the later glide: a frame of 0.02 seconds takes over a fifth of the
        // difference, one of 0.1 or more all of it. It fades while the finger rests.
        const Vector2 speed = (position - lastPosition - jumped) / seconds;
        velocity += (speed - velocity) * Clamp01(seconds * 10);
    }
    const Vector2 normalized = GetNormalizedPosition();
    // The first frame after enabling only stores the position. Later both values must differ, so
    // content that only changes its size causes no event.
    if (std::exchange(isKnown, true) && position != lastPosition && normalized != lastNormalized)
        onValueChanged.Invoke(normalized);
    lastPosition = position;
    lastNormalized = normalized;
    jumped = {0, 0};
}

void ScrollView::OnDisabled() {
    isDragging = isKnown = false;
    velocity = {0, 0};
}

}    // namespace engine
