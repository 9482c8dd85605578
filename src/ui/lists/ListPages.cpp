/*
 * Turns drags and toggles into page jumps, which derived classes carry out. The start of a drag
 * notes its place, time and page; its end compares them with the limits and jumps to the
 * neighbour, or back to the page where the drag began. Toggles reach `JumpToPage` through
 * callbacks that `SwitchToggle` takes off while it changes a toggle itself.
 */
#include "ui/lists/ListPages.h"

#include "engine/base/Clock.h"
#include "engine/object/Describe.h"

namespace client {

void ListPages::Describe() {
    Description<ListPages>("ListPages")
        .Base<Component>()
        .Stored("pageToggles", &ListPages::pageToggles)
        .Stored("pageCellNumber", &ListPages::pageCellNumber)
        .Stored("touchDelta", &ListPages::touchDelta)
        .Stored("touchSpeed", &ListPages::touchSpeed)
        .Part("JumpToPageEvent", &ListPages::JumpToPageEvent)
        .Method("JumpToPage", &ListPages::JumpToPage)
        .Method("JumpToPageImmidate", &ListPages::JumpToPageImmidate)
        .Method("GetNowPage", &ListPages::GetNowPage)
        .Method("SetPageCount", &ListPages::SetPageCount)
        .Method("SetPageCellNumBer", &ListPages::SetPageCellNumBer)
        .Method("OnBeginDrag", &ListPages::OnBeginDrag)
        .Method("OnEndDrag", &ListPages::OnEndDrag);
}

void ListPages::SetPageCellNumBer(int num) {
    if (num > 0) pageCellNumber = num;
}

void ListPages::OnCreated() {
    scrollBox = owner.GetComponent<ScrollView>();
    for (int page = 0; page < static_cast<int>(pageToggles.size()); ++page) {
        // An entry is kept for empty toggle slots too, so that an index in this list equals the
        // page. The `Ref` makes a toggle that outlives this component do nothing.
        pageToggleEvents.emplace_back([self = Ref<ListPages>(this), page](bool isOn) {
            if (isOn && self) self->JumpToPage(page);
        });
        if (pageToggles[page]) pageToggles[page]->onValueChanged.AddListener(pageToggleEvents.back());
    }
}

void ListPages::SwitchToggle(int page) {
    if (page >= static_cast<int>(pageToggles.size()) || !pageToggles[page]) return;    // more pages than toggles
    const Ref<Toggle> toggle = pageToggles[page];
    // In a closed window, switching it on leaves the others of its group on.
    if (toggle->GetGroup() && !toggle->IsActiveAndEnabled())
        for (const Ref<Toggle>& other : std::vector(pageToggles))
            if (other && other != toggle && other->GetGroup() == toggle->GetGroup()) other->SetIsOn(false);
    const bool isListening = !pageToggleEvents.empty();
    // With its listener attached, switching the toggle on would call `JumpToPage` for the same
    // page again.
    if (isListening) toggle->onValueChanged.RemoveListener(pageToggleEvents[page]);
    toggle->SetIsOn(true);
    if (toggle && isListening) toggle->onValueChanged.AddListener(pageToggleEvents[page]);
}

int ListPages::FindCurrentPage() const {
    if (!scrollBox) return 0;
    const Vector2 position = scrollBox->GetNormalizedPosition();
    // A normalized height is 1 at the top, so lists that begin there count it backwards.
    const float part = IsHorizontal() ? position.x : IsBottomUp() ? position.y : 1 - position.y;
    if (!(part > 0)) return 0;
    // With 4 pages, 0.6 gives page 2, but 1 would give page 4, one past the last.
    return part >= 1 ? GetPageCount() - 1 : FindPageAt(part);
}

int ListPages::FindPageAt(float part) const { return static_cast<int>(part * static_cast<float>(GetPageCount())); }

void ListPages::OnBeginDrag(PointerEventData& eventData) {
    dragBeginPosition = IsHorizontal() ? eventData.position.x : eventData.position.y;
    dragBeginTime = Clock::RealTime();
    dragBeginPage = FindCurrentPage();
    isDragging = true;
}

void ListPages::OnDisabled() {
    // If the finger is lifted while the list is hidden, `OnEndDrag` is not called.
    if (std::exchange(isDragging, false) && !owner.IsDestroying()) JumpToPageImmidate(dragBeginPage);
}

void ListPages::OnEndDrag(PointerEventData& eventData) {
    isDragging = false;
    const float way = (IsHorizontal() ? eventData.position.x : eventData.position.y) - dragBeginPosition;
    const float speed = std::abs(way) / (Clock::RealTime() - dragBeginTime);
    int page = dragBeginPage;
    // With the default limits, 40 pixels in 0.2 seconds turn the page by speed alone, at 200 a
    // second. `MayTurn` comes last, so that it is only asked about drags that pass the limits.
    if ((std::abs(way) > touchDelta || speed > touchSpeed) && way != 0 && MayTurn(way)) {
        // The content follows the finger, so the next page is on the side that the finger comes from. Lists that begin at the
        // top continue downwards.
        const bool isBack = IsHorizontal() || IsBottomUp() ? way > 0 : way < 0;
        page += isBack ? -1 : 1;
    }
    // The lower bound is applied last, so that a list without pages gives 0 and not -1.
    JumpToPage(std::max(std::min(page, GetPageCount() - 1), 0));
}

}    // namespace client
