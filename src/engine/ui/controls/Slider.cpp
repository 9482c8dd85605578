/*
 * Keeps a number within a range, shows it by moving the anchors of a fill and a handle, and turns
 * pointer positions and move steps back into that number. The methods here change `value` only
 * through `Set`, which limits it, rounds it, stores it, redraws and then notifies. Presses and
 * drags go through `Follow` to a normalized part and from there to `Set`. `ShowValue` is the way
 * back from number to anchors, so a setter that alters the look without altering the value has to
 * call it itself.
 */
#include "engine/ui/controls/Slider.h"

#include <cmath>

#include "engine/object/Describe.h"
#include "engine/ui/RectUtility.h"

namespace engine {

void Slider::Describe() {
    DescribeEnum<SliderDirection>("Slider.Direction", {{"LeftToRight", SliderDirection::LeftToRight},
                                                       {"RightToLeft", SliderDirection::RightToLeft},
                                                       {"BottomToTop", SliderDirection::BottomToTop},
                                                       {"TopToBottom", SliderDirection::TopToBottom}});
    Description<Slider>("Slider")
        .Base<Selectable>()
        .Field("fillRect", &Slider::fillRect, &Slider::SetFillRect)
        .Field("handleRect", &Slider::handleRect, &Slider::SetHandleRect)
        .Field("direction", &Slider::direction, &Slider::SetDirection)
        .Field("minValue", &Slider::minValue, &Slider::SetMinValue)
        .Field("maxValue", &Slider::maxValue, &Slider::SetMaxValue)
        .Field("wholeNumbers", &Slider::isWhole, &Slider::SetWholeNumbers)
        .Field("value", &Slider::value, &Slider::SetValue)
        .Property("normalizedValue", &Slider::GetNormalizedValue, &Slider::SetNormalizedValue)
        .Part("onValueChanged", &Slider::onValueChanged)
        .Method("SetValueWithoutNotify", &Slider::SetValueWithoutNotify);
}

void Slider::Set(float newValue, bool isNotifying) {
    // The bounds are sorted because `std::clamp` is undefined when the lower one exceeds the
    // upper. A range from 10 down to 0 therefore works, and its normalized value falls as the
    // number rises.
    newValue = std::clamp(newValue, std::min(minValue, maxValue), std::max(minValue, maxValue));
    if (isWhole) newValue = std::round(newValue);
    // An unchanged value neither redraws nor notifies, which also ends the loop when a listener
    // sets the same value again.
    if (value == newValue) return;
    value = newValue;
    ShowValue();
    if (isNotifying) onValueChanged.Invoke(value);
}

float Slider::GetNormalizedValue() const {
    // An empty range would divide by zero, so it counts as 0. From 10 to 20, a value of 15 gives
    // 0.5.
    return minValue == maxValue ? 0 : Clamp01((value - minValue) / (maxValue - minValue));
}
void Slider::SetNormalizedValue(float part) { SetValue(Lerp(minValue, maxValue, part)); }

void Slider::SetMinValue(float number) {
    minValue = number;
    Set(value, true);
    // `Set` returns early if the value still fits, yet its part of the range has changed: 5 is
    // half of 0 to 10 but a quarter of -5 to 35.
    ShowValue();
}
void Slider::SetMaxValue(float number) {
    maxValue = number;
    Set(value, true);
    ShowValue();
}
void Slider::SetWholeNumbers(bool isOn) {
    isWhole = isOn;
    Set(value, true);
}
void Slider::SetDirection(SliderDirection newDirection) {
    direction = newDirection;
    ShowValue();
}
void Slider::SetFillRect(RectTransform* rect) {
    fillRect = rect;
    ShowValue();
}
void Slider::SetHandleRect(RectTransform* rect) {
    handleRect = rect;
    ShowValue();
}

void Slider::ShowValue() {
    const int axis = static_cast<int>(GetAxis());
    const float part = IsReversed() ? 1 - GetNormalizedValue() : GetNormalizedValue();
    if (fillRect) {
        // At 0.3 the fill spans 0 to 0.3; reversed, `part` is 0.7 and the fill spans 0.7 to 1. The
        // other axis stays fully stretched.
        Vector2 low(0.0f), high(1.0f);
        (IsReversed() ? low : high)[axis] = part;
        fillRect->SetAnchors(low, high);
    }
    if (handleRect) {
        Vector2 low(0.0f), high(1.0f);
        low[axis] = high[axis] = part;
        handleRect->SetAnchors(low, high);
    }
}

void Slider::Follow(const PointerEventData& data) {
    // Anchors are relative to the parent, so the pointer is measured in the parent of whichever
    // part is shown.
    const RectTransform* way = handleRect ? handleRect->GetParentRect() : fillRect ? fillRect->GetParentRect() : nullptr;
    if (!way) way = GetRectTransform();
    const int axis = static_cast<int>(GetAxis());
    Vector2 point;
    if (way->GetSize()[axis] <= 0 || !ScreenPointToLocalPointInRectangle(*way, data.position, data.GetPressCamera(), point))
        return;
    // With a low edge at -50 and a size of 200, a point at 0 gives 0.25. A pointer beyond the edge
    // is limited later, in `Set`.
    const float part = (point[axis] - way->GetRect().Position()[axis]) / way->GetSize()[axis];
    SetNormalizedValue(IsReversed() ? 1 - part : part);
}

void Slider::OnPointerDown(PointerEventData& data) {
    Selectable::OnPointerDown(data);
    if (data.button == InputButton::Left && IsInteractable()) Follow(data);
}

void Slider::OnDrag(PointerEventData& data) {
    if (data.button == InputButton::Left && IsInteractable()) Follow(data);
}

void Slider::OnMove(AxisEventData& data) {
    const float way = data.moveVector[static_cast<int>(GetAxis())];
    if (way == 0) return Selectable::OnMove(data);
    // A tenth of a small whole-number range would round back to the old value: from 0 to 4, a step
    // of 0.4 goes nowhere.
    const float step = isWhole ? 1 : (maxValue - minValue) * 0.1f;
    if (IsInteractable()) SetValue(value + (IsReversed() ? -way : way) * step);
}

void Slider::OnEnabled() {
    Selectable::OnEnabled();
    ShowValue();
}

}    // namespace engine
