/*
 * Turns a page into the index of its first cell and hands the jump to a `ListView`, which moves in
 * its next step.
 */
#include "ui/lists/ListViewPageScroll2.h"

#include "engine/object/Describe.h"

namespace client {

void ListViewPageScroll2::Describe() {
    Description<ListViewPageScroll2>("ListViewPageScroll2")
        .Base<ListPages>()
        .Stored("withoutToggle", &ListViewPageScroll2::withoutToggle)
        .Method("JumpToPageImmidateWithoutToggle", &ListViewPageScroll2::JumpToPageImmidateWithoutToggle);
}

void ListViewPageScroll2::JumpTo(int page, float speed, bool isSwitching) {
    auto* listView = owner.GetComponent<ListView>();
    if (!listView || !HasPage(page)) return;
    // Set before the toggle and the event, so that their listeners read the new page from
    // `GetNowPage`.
    currentPage = page;
    listView->JumpToIndex(TruncateToInt(static_cast<double>(page) * pageCellNumber), 0, speed);
    if (isSwitching) SwitchToggle(page);
    JumpToPageEvent.Invoke();
}

}    // namespace client
