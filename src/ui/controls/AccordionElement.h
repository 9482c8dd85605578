#pragma once

#include "core/util/Listening.h"
#include "engine/ui/controls/ScrollView.h"
#include "engine/ui/controls/Toggle.h"
#include "engine/ui/layout/HorizontalOrVerticalLayoutGroup.h"
#include "engine/ui/layout/LayoutElement.h"

namespace client {

/// How the `AccordionElement`s below it open and close.
class Accordion final : public Component {
public:
    enum class Transition { Instant, Tween };
    static void Describe();

    Transition transitionType = Transition::Instant;
    float transitionDuration = 0.3f;    // seconds
};

/// A headline in a vertical list that opens `content` while it is on. A scrolling list then moves until the opened content is
/// in view.
class AccordionElement final : public Toggle {
public:
    static void Describe();

    /// Applies the current state again. Call it after the content has changed.
    void Refresh() { OnValueChanged(IsOn()); }
    void OnValueChanged(bool state);

    float GetExpandedHeight() const;
    void SetHeight(float height);
    /// Scrolls the list, from the next frame on, if a part of the element or of its content is out of view.
    void AdjustScroll();

    void OnCreated() override;
    void OnFrame() override;

private:
    void MoveScroll();
    void StartTween();
    void MoveTween();

    Ref<LayoutElement> content;
    Ref<HorizontalOrVerticalLayoutGroup> contentLayout;
    Ref<Accordion> accordion;
    Ref<ScrollView> scrollBox;
    Listening listening;
    // Values at the beginning and at the end of the tween.
    float tweenFrom = 0, tweenTo = 0;
    float layoutSpacing = 0, spacingFrom = 0, spacingTo = 0;
    bool tweenActive = false;
    float tween = -1;                // seconds left; below 0 there is none
    float normalizePosition = -1;    // target of the list's scrolling; below 0 there is none
    int tweenFrame = 0;
};

}    // namespace client
