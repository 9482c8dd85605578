#pragma once

#include "engine/ui/controls/ListScroller.h"
#include "ui/lists/ListPages.h"

namespace client {

/// The pages of a `ListScroller`. Toggles change, and `JumpToPageEvent` is raised, when the page has arrived.
class ListViewPageScroll final : public ListPages {
public:
    static void Describe();

    float duration = 0.2f;       // seconds that a turn takes
    bool needCalcPage = true;    // takes the current page from the scroll position, not from the last jump

    void JumpToPage(int page) override { JumpTo(page, ListScroller::TweenType::Linear); }
    void JumpToPageImmidate(int page) override { JumpTo(page, ListScroller::TweenType::Immediate); }
    /// `checkFunc` gets the length of each drag that would turn the page, and returns whether it may.
    void SetChangeAction(const Callback<bool(float)>& checkFunc) { m_ChangeFuncCheck = checkFunc; }

protected:
    bool IsHorizontal() const override {
        auto* scroller = owner.GetComponent<ListScroller>();
        return scroller && scroller->IsHorizontal();
    }
    int FindPageAt(float part) const override;
    bool MayTurn(float way) const override { return !m_ChangeFuncCheck || m_ChangeFuncCheck(way); }

private:
    void JumpTo(int page, ListScroller::TweenType tween);

    Callback<bool(float)> m_ChangeFuncCheck;
};

}    // namespace client
