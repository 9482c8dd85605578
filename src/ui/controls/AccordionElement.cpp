#include "ui/controls/AccordionElement.h"

#include "engine/base/Clock.h"
#include "engine/object/Describe.h"
#include "engine/ui/controls/ToggleGroup.h"

namespace client {
namespace {

constexpr float scrollSpeed = 2.5f;    // lengths of the list a second

}    // namespace

void Accordion::Describe() {
    DescribeEnum<Transition>("Accordion.Transition", {{"Instant", Transition::Instant}, {"Tween", Transition::Tween}});
    Description<Accordion>("Zolten.Accordion")
        .Base<Component>()
        .Stored("transitionType", &Accordion::transitionType)
        .Stored("transitionDuration", &Accordion::transitionDuration);
}

void AccordionElement::Describe() {
    Description<AccordionElement>("Zolten.AccordionElement")
        .Base<Toggle>()
        .Stored("content", &AccordionElement::content)
        .Method("Refresh", &AccordionElement::Refresh);
}

void AccordionElement::OnCreated() {
    if (!content) {
        Log::Error("[AccordionElement] content: no layout element was given to {0}, so it opens nothing", owner.name);
        return;
    }
    contentLayout = content->owner.GetComponent<HorizontalOrVerticalLayoutGroup>();
    if (contentLayout) layoutSpacing = contentLayout->GetSpacing();
    accordion = owner.GetComponentInParents<Accordion>();
    scrollBox = owner.GetComponentInParents<ScrollView>();
    const auto change = [this](bool state) { OnValueChanged(state); };
    listening.Begin(*this, onValueChanged, change, true);
    Refresh();
}

void AccordionElement::OnValueChanged(bool state) {
    if (!content) return;
    if (accordion && accordion->transitionType == Accordion::Transition::Tween) {
        tween = std::max(accordion->transitionDuration, 0.0f);
        tweenFrame = Clock::FrameCount();
        tweenFrom = -1;    // not started yet: the height is only known after the next layout
        if (state) content->owner.SetActive(true);
        if (state && contentLayout) contentLayout->SetSpacing(layoutSpacing);    // the measured height has to include it
    } else {
        content->owner.SetActive(state);
        SetHeight(state ? -1.0f : 0.0f);
    }
}

float AccordionElement::GetExpandedHeight() const {
    if (!content) return 0;
    const float height = std::exchange(content->preferredHeight, -1.0f);
    const float expanded = GetPreferredSize(*content->GetRectTransform(), RectAxis::Vertical);
    content->preferredHeight = height;
    return expanded;
}

void AccordionElement::SetHeight(float height) {
    if (content) content->Set<&LayoutElement::preferredHeight>(height);
}

void AccordionElement::OnFrame() {
    if (normalizePosition >= 0 && scrollBox) MoveScroll();
    if (tween < 0 || !content || !accordion) return;
    if (tweenFrom < 0 && Clock::FrameCount() > tweenFrame) StartTween();
    if (tweenFrom >= 0) MoveTween();
}

void AccordionElement::MoveScroll() {
    if (GetGroup() && !IsOn() && GetGroup()->IsAnyOn()) {    // another element has opened, and the list follows it
        normalizePosition = -1;
        return;
    }
    const float place = scrollBox->GetNormalizedPosition().y, step = scrollSpeed * Clock::FrameTime();
    const float way = normalizePosition - place;
    const bool isThere = std::abs(way) <= step;
    scrollBox->SetNormalizedPosition(RectAxis::Vertical, isThere ? normalizePosition : place + std::copysign(step, way));
    if (isThere) normalizePosition = -1;
}

void AccordionElement::StartTween() {
    tweenActive = IsOn();
    // The content may have been filled while it was hidden, or never laid out.
    if (tweenActive) LayoutRebuilder::RebuildMarked();
    const float height = GetExpandedHeight();
    tweenFrom = tweenActive ? 0 : height;
    tweenTo = tweenActive ? height : 0;
    spacingFrom = tweenActive ? 0 : layoutSpacing;
    spacingTo = tweenActive ? layoutSpacing : 0;
}

void AccordionElement::MoveTween() {
    const float duration = accordion->transitionDuration;
    const float left = duration > 0 ? Clamp01(tween / duration) : 0;
    tween -= Clock::FrameTime();
    const bool isOver = tween <= 0;
    SetHeight(isOver ? tweenTo : Lerp(tweenTo, tweenFrom, left));
    if (contentLayout) contentLayout->SetSpacing(isOver ? spacingTo : Lerp(spacingTo, spacingFrom, left));
    if (isOver) {
        content->owner.SetActive(tweenActive);
        tween = -1;
    }
    if (tweenActive && scrollBox) AdjustScroll();
}

void AccordionElement::AdjustScroll() {
    const RectTransform* list = scrollBox ? scrollBox->content.Get() : nullptr;
    if (!list || !content) return;
    const auto* group = list->owner.GetComponent<HorizontalOrVerticalLayoutGroup>();
    const std::vector<SceneObject*>& rows = list->owner.GetChildren();
    // From the top of the list.
    float place = 0, top = -1, bottom = -1;
    for (const SceneObject* row : rows) {
        const auto* rect = As<RectTransform>(&row->GetTransform());
        if (!row->IsActive() || !rect) continue;
        if (owner.IsChildOf(*row)) top = place;
        place += GetPreferredSize(*rect, RectAxis::Vertical);
        if (group && row != rows.back()) place += group->GetSpacing();
        if (content->owner.IsChildOf(*row)) bottom = place;
    }
    const float view = scrollBox->GetViewRect().GetSize().y, range = place - view;
    if (range <= 0 || top < 0 || bottom < 0) return;
    const float scrolled = range * (1 - scrollBox->GetNormalizedPosition().y);
    if (top >= scrolled && bottom <= view + scrolled) return;
    const float target = bottom - top < view ? bottom - view : top;
    normalizePosition = Clamp01(1 - target / range);
}

}    // namespace client
