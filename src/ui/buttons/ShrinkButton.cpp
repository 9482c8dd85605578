#include "ui/buttons/ShrinkButton.h"

#include "engine/object/Describe.h"
#include "engine/tween/TweenManager.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/controls/Toggle.h"

namespace client {

void ShrinkTransList::Describe() {
    Description<ShrinkTransList>("ShrinkTransList")
        .Field("gameObj", &ShrinkTransList::gameObj)
        .Field("move", &ShrinkTransList::move)
        .Field("redPoint", &ShrinkTransList::redPoint)
        .Method("GetGameObj", [](ShrinkTransList& self) { return self.gameObj; })
        .Method("GetMoveObj", [](ShrinkTransList& self) { return self.move; })
        .Method("GetRedPointObj", [](ShrinkTransList& self) { return self.redPoint; });
}

void ShrinkButton::Describe() {
    ShrinkTransList::Describe();
    Description<ShrinkButton>("ShrinkButton")
        .Base<Component>()
        .Field("normalWidth", &ShrinkButton::normalWidth)
        .Field("spaceing", &ShrinkButton::spaceing)
        .Field("changeTime", &ShrinkButton::changeTime)
        .Field("redPoint", &ShrinkButton::redPoint)
        .Field("transList", &ShrinkButton::transList)
        .Method("ShrinkOrUnShrink", &ShrinkButton::ShrinkOrUnShrink)
        .Method("ToggleIsOnChange", &ShrinkButton::ToggleIsOnChange)
        .Method("CheckRedPoint", &ShrinkButton::CheckRedPoint)
        .Method("GetRedPoint", &ShrinkButton::GetRedPoint)
        .Method("ClearTween", &ShrinkButton::ClearTween);
}

void ShrinkButton::OnStart() {
    auto* toggle = owner.GetComponent<Toggle>();
    if (!toggle) return;
    ShrinkOrUnShrink(toggle->IsOn());
    const auto change = [this](bool value) { ToggleIsOnChange(value); };
    listening.Begin(*toggle, toggle->onValueChanged, change, true);
}

void ShrinkButton::ToggleIsOnChange(bool value) {
    ClearTween();
    ShrinkOrUnShrink(value);
    if (value) CheckRedPoint();
}

void ShrinkButton::ClearTween() {
    for (const Ref<Tween>& tween : std::exchange(tweenList, {}))
        if (tween) tween->Kill();
}

void ShrinkButton::ShrinkOrUnShrink(bool value) {
    const std::vector<ShrinkTransList> items = transList;    // a copy: switching objects on or off may change the list
    for (const ShrinkTransList& item : items) Move(item, value);
}

void ShrinkButton::Move(const ShrinkTransList& item, bool isOpen) {
    const Ref<RectTransform> slider = item.move ? As<RectTransform>(&item.move->GetTransform()) : nullptr;
    const Ref<RectTransform> rect = item.gameObj ? As<RectTransform>(&item.gameObj->GetTransform()) : nullptr;
    if (!slider || !rect) return;
    const Vector2 size(isOpen ? normalWidth : -spaceing, rect->GetSizeDelta().y);
    const auto slide = static_cast<float>(isOpen ? -GetSlide() : 0);
    const Ref<CanvasGroup> group = item.gameObj->GetComponent<CanvasGroup>();
    const auto wholeSlide = static_cast<float>(std::max(std::abs(GetSlide()), 1));

    // Created first, because the other tween reads its progress.
    Tween& sliding = TweenManager::To([slider] { return slider ? slider->GetAnchoredPosition().x : 0.0f; },
                                      [slider](float value) {
                                          if (slider) slider->SetAnchoredPosition({value, slider->GetAnchoredPosition().y});
                                      },
                                      slide, changeTime)
                         .SetUnscaled();
    Tween& width = TweenManager::To([rect] { return rect ? rect->GetSizeDelta() : Vector2(0.0f); },
                                    [rect](const Vector2& value) {
                                        if (rect) rect->SetSizeDelta(value);
                                    },
                                    size, changeTime)
                       .SetEase(Ease::InOutQuad)
                       .SetUnscaled()
                       .OnUpdate([group, slider, wholeSlide] {
                           if (group && slider) group->SetAlpha(std::abs(slider->GetAnchoredPosition().x) / wholeSlide);
                       });
    tweenList.emplace_back(&width);
    tweenList.emplace_back(&sliding);
    if (isOpen)
        item.move->SetActive(true);
    else
        sliding.OnComplete([move = item.move] {
            if (move) move->SetActive(false);
        });
}

int ShrinkButton::GetRedPoint() const {
    const auto hasNews = [](const ShrinkTransList& item) {
        return item.redPoint && item.redPoint->IsActiveSelf() && item.gameObj && item.gameObj->IsActive();
    };
    return std::any_of(transList.begin(), transList.end(), hasNews) ? 1 : 0;
}

void ShrinkButton::CheckRedPoint() {
    if (redPoint) redPoint->SetActive(GetRedPoint() == 1);
}

}    // namespace client
