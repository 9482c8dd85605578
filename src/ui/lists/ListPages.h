#pragma once

#include "core/Client.h"
#include "engine/ui/controls/ScrollView.h"
#include "engine/ui/controls/Toggle.h"

namespace client {

/// Turns a list into pages: a drag of some way or speed turns one, a shorter one returns to its page. Toggles, if there are
/// some, show the page and go to theirs.
class ListPages : public Component, public BeginDragHandler, public EndDragHandler {
public:
    static void Describe();

    std::vector<Ref<Toggle>> pageToggles;
    int pageCellNumber = 5;    // cells on a page
    float touchDelta = 75;     // pixels that turn it
    float touchSpeed = 150;    // pixels a second that turn it
    Event<> JumpToPageEvent;

    virtual void JumpToPage(int page) = 0;
    virtual void JumpToPageImmidate(int page) = 0;
    int GetNowPage() const { return currentPage; }
    void SetPageCount(int count) { pageCount = std::max(count, 0); }
    void SetPageCellNumBer(int num);

    void OnCreated() override;
    void OnBeginDrag(PointerEventData& eventData) override;
    void OnEndDrag(PointerEventData& eventData) override;

protected:
    virtual bool IsHorizontal() const { return scrollBox && scrollBox->isHorizontal; }
    /// Whether a vertical list begins at the bottom.
    virtual bool IsBottomUp() const { return false; }
    /// The page in view, so far between the beginning and the end of the list.
    virtual int FindPageAt(float part) const;
    /// Whether a drag of so many pixels may turn the page.
    virtual bool MayTurn(float /*way*/) const { return true; }
    bool HasPage(int page) const { return page >= 0 && page < pageCount; }
    /// Without going there again.
    void SwitchToggle(int page);

    Ref<ScrollView> scrollBox;
    int pageCount = 0, currentPage = 0;

private:
    int FindCurrentPage() const;

    std::vector<EventCallback<bool>> pageToggleEvents;
    float dragBeginPosition = 0, dragBeginTime = 0;
    int dragBeginPage = 0;
};

}    // namespace client
