/*
 * Carries out page jumps on a `ListScroller` and reports them once the movement is complete.
 */
#include "ui/lists/ListViewPageScroll.h"

#include "engine/object/Describe.h"

namespace client {

void ListViewPageScroll::Describe() {
    Description<ListViewPageScroll>("ListViewPageScroll")
        .Base<ListPages>()
        .Stored("duration", &ListViewPageScroll::duration)
        .Stored("needCalcPage", &ListViewPageScroll::needCalcPage)
        .Method("SetChangeAction", &ListViewPageScroll::SetChangeAction);
}

// Asked only for places between the two ends, which `FindCurrentPage` settles itself.
int ListViewPageScroll::FindPageAt(float part) const { return needCalcPage ? ListPages::FindPageAt(part) : currentPage; }

void ListViewPageScroll::JumpTo(int page, ListScroller::TweenType tween) {
    auto* scroller = owner.GetComponent<ListScroller>();
    if (!scroller || !HasPage(page)) return;
    // Set at once, so `GetNowPage` names the new page while the list still moves.
    currentPage = page;
    const auto arrive = [self = Ref<ListViewPageScroll>(this), page] {
        if (!self) return;
        self->SwitchToggle(page);
        self->JumpToPageEvent.Invoke();
    };
    // Page 3 with 5 cells a page begins at index 15; the product is a `double` so that it cannot
    // overflow an `int`.
    scroller->JumpToDataIndex(TruncateToInt(static_cast<double>(page) * pageCellNumber),
                              {.usesSpacing = false, .tween = tween, .seconds = duration, .complete = arrive});
}

}    // namespace client
