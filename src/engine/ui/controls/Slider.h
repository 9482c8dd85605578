#pragma once

#include "engine/ui/controls/Selectable.h"

namespace engine {

enum class SliderDirection { LeftToRight, RightToLeft, BottomToTop, TopToBottom };

/// A value within a range, shown by the length of `fillRect` and the position of `handleRect`, both within their parents. A
/// slider that is not interactable makes a progress bar.
class Slider : public Selectable, public DragHandler, public InitializePotentialDragHandler {
public:
    static void Describe();

    float GetValue() const { return value; }
    void SetValue(float newValue) { Set(newValue, true); }
    void SetValueWithoutNotify(float newValue) { Set(newValue, false); }
    /// The value as a part of its range, from 0 to 1.
    float GetNormalizedValue() const;
    void SetNormalizedValue(float part);
    Event<float> onValueChanged;

    void SetMinValue(float number);
    void SetMaxValue(float number);
    void SetWholeNumbers(bool isOn);
    void SetDirection(SliderDirection newDirection);
    void SetFillRect(RectTransform* rect);
    void SetHandleRect(RectTransform* rect);

    void OnPointerDown(PointerEventData& data) override;
    void OnDrag(PointerEventData& data) override;
    void OnInitializePotentialDrag(PointerEventData& data) override { data.isUsingDragThreshold = false; }
    void OnMove(AxisEventData& data) override;
    void OnEnabled() override;
    void OnLoaded() override { ShowValue(); }

private:
    void Set(float newValue, bool isNotifying);
    void ShowValue();
    void Follow(const PointerEventData& data);
    RectAxis GetAxis() const { return direction < SliderDirection::BottomToTop ? RectAxis::Horizontal : RectAxis::Vertical; }
    bool IsReversed() const { return direction == SliderDirection::RightToLeft || direction == SliderDirection::TopToBottom; }

    Ref<RectTransform> fillRect, handleRect;
    SliderDirection direction = SliderDirection::LeftToRight;
    float minValue = 0, maxValue = 1, value = 0;
    bool isWhole = false;
};

}    // namespace engine
