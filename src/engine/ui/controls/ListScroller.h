#pragma once

#include <memory>
#include <optional>

#include "engine/tween/Tween.h"
#include "engine/ui/controls/ListCellView.h"
#include "engine/ui/controls/ScrollView.h"

namespace engine {

class ListScroller;

/// Provides the entries of a `ListScroller`.
class ListDataSource {
public:
    virtual ~ListDataSource() = default;
    virtual int GetNumberOfCells(ListScroller* scroller) = 0;
    /// The length of an entry in the direction of the list. Entries shorter than one unit are not shown.
    virtual float GetCellViewSize(ListScroller* scroller, int dataIndex) = 0;
    /// Takes the cell from `scroller->GetCellView(template)` and fills it. Null leaves the place empty.
    virtual ListCellView* GetCellView(ListScroller* scroller, int dataIndex, int cellIndex) = 0;
};

/// A list that only has cells for the entries in view. Each entry can have a size and a template of its own. It needs a
/// `ListDataSource`, and a `ScrollView` on the same object, whose direction it takes; a view that scrolls both ways becomes
/// vertical.
///     scroller->SetDataSource({&source, component});
///     scroller->JumpToDataIndex(50, {.tween = ListScroller::TweenType::OutCubic, .seconds = 0.3f});
/// The cost of scrolling depends on the cells that enter and leave the view, not on the length of the list. If a data source
/// throws, the list stays as it is until the next `Reload`. Errors of event listeners are only logged.
class ListScroller : public UIBehaviour, public BeginDragHandler {
public:
    /// The easing of a jump to an entry.
    enum class TweenType {
        Immediate,
        Linear,
        Spring,
        InQuadratic,
        OutQuadratic,
        InOutQuadratic,
        InCubic,
        OutCubic,
        InOutCubic,
        InQuartic,
        OutQuartic,
        InOutQuartic,
        InQuintic,
        OutQuintic,
        InOutQuintic,
        InSine,
        OutSine,
        InOutSine,
        InExponential,
        OutExponential,
        InOutExponential,
        InCircular,
        OutCircular,
        InOutCircular,
        InBounce,
        OutBounce,
        InOutBounce,
        InBack,
        OutBack,
        InOutBack,
        InElastic,
        OutElastic,
        InOutElastic
    };
    using VisibilityChanged = Callback<void(ListCellView*), struct VisibilityChangedTag>;
    using WillRecycle = Callback<void(ListCellView*), struct WillRecycleTag>;
    using Scrolled = Callback<void(ListScroller*, Vector2, float), struct ScrolledTag>;
    using Snapped = Callback<void(ListScroller*, int, int, ListCellView*), struct SnappedTag>;
    using ScrollingChanged = Callback<void(ListScroller*, bool), struct ScrollingChangedTag>;
    using TweeningChanged = Callback<void(ListScroller*, bool), struct TweeningChangedTag>;
    using ScrollingEnded = Callback<void(ListScroller*, int, int), struct ScrollingEndedTag>;
    using JumpedToCenter = Callback<void(ListScroller*, int), struct JumpedToCenterTag>;

    static void Describe();

    float spacing = 0;    // between the entries

    VisibilityChanged visibilityChanged;    // a cell has got an entry, or lost it
    WillRecycle willRecycle;                // the cell still has the index of its entry
    Scrolled scrolled;                      // with both normalized positions, and the scroll position in units
    ScrollingChanged scrollingChanged;
    TweeningChanged tweeningChanged;
    ScrollingEnded scrollingEnded;    // with the first and the last entry in view

    /// Shows the entries of this source.
    void SetDataSource(const Ref<ListDataSource>& source);
    /// Counts, measures and fills all entries again in this frame. The entry at the beginning of the view stays where it is.
    void Reload();
    /// Asks the cells in view to show their entries again.
    void RefreshActiveCellViews();

    struct Jump {
        float scrollerOffset = 0;    // where in the view: 0 at its beginning, 1 at its end
        float cellOffset = 0;        // which part of the entry is placed there: 0 its beginning, 1 its end
        bool usesSpacing = true;     // also leaves room for the gap before the entry
        TweenType tween = TweenType::Immediate;
        float seconds = 0;
        Callback<void()> complete{};    // at once if the list is hidden; not if a finger or another jump takes over
    };
    void JumpToDataIndex(int dataIndex, const Jump& jump);

    /// For the data source: returns a cell that has left the view, or a new one.
    ListCellView* GetCellView(ListCellView* cellTemplate);

    bool IsHorizontal();
    int GetNumberOfCells() const { return static_cast<int>(ends.size()); }
    int GetStartIndex() const { return start; }
    int GetEndIndex() const { return end; }    // one more than the last one
    /// The cell of an entry, or null when it is not in view.
    ListCellView* GetCellViewAtDataIndex(int dataIndex) const;
    /// Units from the beginning of the list to that of the view.
    float GetScrollPosition();
    void SetScrollPosition(float position);
    /// How far it can be scrolled.
    float GetScrollSize();

    void OnBeginDrag(PointerEventData& data) override;
    void OnDisabled() override;
    void OnLateFrame() override;

    /// Limits the length of a list to between 0 and a million. A longer one is logged.
    static int CheckCount(int count);

private:
    /// Marks callbacks that must find the entries as they are: a `Reload` in one of them waits for the next frame.
    struct Calling {
        explicit Calling(bool& flag) : flag(flag) { flag = true; }
        ~Calling() { flag = false; }
        bool& flag;
    };

    bool FindView();
    bool Prepare();
    void Measure();
    void ShowCells();
    bool ShowCell(int index);
    void Recycle(const std::vector<Ref<ListCellView>>& gone);
    void TellMovement();
    void MoveTo(float position);
    void StopTween();
    double GetBegin(int index) const { return index > 0 ? ends[index - 1] + gap : 0; }
    float GetViewLength();

    Ref<ScrollView> view;
    Ref<ListDataSource> dataSource;
    std::optional<std::pair<int, Jump>> earlyJump;    // waits for the data source, which may come when the list is first shown
    std::vector<double> ends;                         // end of each entry, from the beginning of the list
    std::vector<Ref<ListCellView>> cells;             // of the entries from `start` to `end`
    std::vector<Ref<ListCellView>> spare;
    Ref<ListCellView> taken;    // given to the data source, but not yet to an entry
    int start = 0, end = 0;
    float gap = 0;    // the spacing that `ends` was measured with
    Ref<Tween> tween;
    float lastPosition = 0;
    bool isOld = true;         // has to be reloaded
    bool isSpareOn = false;    // some spare cells are still active
    bool isScrolling = false, isBroken = false, isCalling = false;
};

}    // namespace engine
