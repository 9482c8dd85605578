#pragma once

#include <optional>

#include "core/Client.h"
#include "engine/ui/controls/ScrollView.h"
#include "engine/ui/controls/Toggle.h"

namespace client {

/// Divides a list into pages. A drag that is long or fast enough turns one page; any other returns to the current page.
/// Optional toggles show the current page, and jump to their own when they are switched on.
class ListPages : public Component, public BeginDragHandler, public EndDragHandler {
public:
    static void Describe();

    std::vector<Ref<Toggle>> pageToggles;
    int pageCellNumber = 5;    // cells on a page
    float touchDelta = 75;     // pixels of a drag that turn the page
    float touchSpeed = 150;    // pixels a second that turn the page
    Event<> JumpToPageEvent;

    virtual void JumpToPage(int page) = 0;
    virtual void JumpToPageImmidate(int page) = 0;
    int GetNowPage() const { return currentPage; }
    void SetPageCount(int count) { setPageCount = std::max(count, 0); }
    void SetPageCellNumBer(int num);

    void OnCreated() override;
    void OnBeginDrag(PointerEventData& eventData) override;
    void OnEndDrag(PointerEventData& eventData) override;
    void OnDisabled() override;

protected:
    virtual bool IsHorizontal() const { return scrollBox && scrollBox->isHorizontal; }
    /// Whether a vertical list begins at the bottom.
    virtual bool IsBottomUp() const { return false; }
    /// The page in view; `part` is the scroll position, from 0 at the beginning of the list to 1 at its end.
    virtual int FindPageAt(float part) const;
    /// Whether a drag by `way` pixels may turn the page.
    virtual bool MayTurn(float /*way*/) const { return true; }
    int GetPageCount() const { return setPageCount.value_or(static_cast<int>(pageToggles.size())); }
    bool HasPage(int page) const { return page >= 0 && page < GetPageCount(); }
    /// Switches the toggle of a page on without jumping to the page again.
    void SwitchToggle(int page);

    Ref<ScrollView> scrollBox;
    int currentPage = 0;

private:
    int FindCurrentPage() const;

    std::optional<int> setPageCount;                      // no value: a page for each toggle
    std::vector<EventCallback<bool>> pageToggleEvents;    // empty until the list is first shown
    float dragBeginPosition = 0, dragBeginTime = 0;
    int dragBeginPage = 0;
    bool isDragging = false;
};

}    // namespace client
