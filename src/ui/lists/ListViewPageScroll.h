#pragma once

#include "engine/ui/controls/ListScroller.h"
#include "ui/lists/ListPages.h"

namespace client {

/// The pages of a `ListScroller`. Toggles change and `JumpToPageEvent` comes when the page has arrived.
class ListViewPageScroll final : public ListPages {
public:
    static void Describe();

    float duration = 0.2f;       // seconds that a turn takes
    bool needCalcPage = true;    // finds the page by what is in view, not by what was asked for last

    void JumpToPage(int page) override { JumpTo(page, ListScroller::TweenType::Linear); }
    void JumpToPageImmidate(int page) override { JumpTo(page, ListScroller::TweenType::Immediate); }
    /// Asked with the way of each drag that would turn the page.
    void SetChangeAction(const Callback<bool(float)>& checkFunc) { m_ChangeFuncCheck = checkFunc; }

    void OnCreated() override;

protected:
    bool IsHorizontal() const override { return scroller && scroller->IsHorizontal(); }
    int FindPageAt(float part) const override;
    bool MayTurn(float way) const override { return !m_ChangeFuncCheck || m_ChangeFuncCheck(way); }

private:
    void JumpTo(int page, ListScroller::TweenType tween);

    Callback<bool(float)> m_ChangeFuncCheck;
    Ref<ListScroller> scroller;
};

}    // namespace client
