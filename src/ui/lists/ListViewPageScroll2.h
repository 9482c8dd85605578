#pragma once

#include "ui/lists/ListPages.h"
#include "ui/lists/ListView.h"

namespace client {

/// The pages of a `ListView`. Toggles change, and `JumpToPageEvent` is raised, with each jump, before the page has arrived.
class ListViewPageScroll2 final : public ListPages {
public:
    static void Describe();

    bool withoutToggle = false;    // `JumpToPage` leaves the toggles as they are

    void JumpToPage(int page) override { JumpTo(page, 1, !withoutToggle); }
    void JumpToPageImmidate(int page) override { JumpTo(page, -1, true); }
    void JumpToPageImmidateWithoutToggle(int page) { JumpTo(page, -1, false); }

protected:
    bool IsBottomUp() const override {
        const auto* listView = owner.GetComponent<ListView>();
        return listView && listView->IsBottomUp();
    }

private:
    void JumpTo(int page, float speed, bool isSwitching);
};

}    // namespace client
