/*
 * Drives a scroller of equal rows through its data source and checks position, visible rows,
 * events and log. A change of the data takes effect on a reload, and several reloads before a
 * frame make one rebuild that keeps the row in view. Jumps may set the position at once, glide
 * there or wait for a data source. Several tests let callbacks throw, reload, jump or destroy the
 * view in the midst of a rebuild, after which the list has to be usable or quietly gone. The tests
 * at the end count allocations while cells move, and check the context that a scroll view shares
 * with its cells.
 */
#include "engine/ui/controls/ScrollLists.h"
#include "support/AllocationCounter.h"
#include "support/CapturedLog.h"
#include "ui/lists/ListFixture.h"
#include "ui/lists/ListViewSimpleDelegate.h"
#include "ui/lists/PageViewSimpleDelegate.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

/// A hundred rows of 50 pixels, of which four fill the view.
class ScrollerTest : public ListFixture {
protected:
    ScrollerTest() {
        view->isHorizontal = false;
        // Off while the template and the callbacks are set, so the scroller finds a complete data
        // source when it wakes. The first frame then fills the view, and tests start from a list
        // that shows rows 0 to 3.
        view->owner.SetActive(false);
        source = view->owner.AddComponent<ListViewSimpleDelegate>();
        SceneObject& pattern = Add("pattern", {0, 0, 200, 50});
        AddImage(pattern);
        pattern.SetActive(false);
        source->SetCellTemplate(pattern.AddComponent<ListViewCell>());
        count = 100;
        source->NumberOfCellsDel = [this] { return count; };
        source->CellRefreshDel = [this](ListViewCell* cell, int index, int) {
            cell->owner.name = std::to_string(index);
            ++fills;
        };
        view->owner.SetActive(true);
        scroller = view->owner.GetComponent<ListScroller>();
        RunFrame();
    }
    void RunFrames(int frames) {
        while (frames-- > 0) RunFrame();
    }

    Ref<ListViewSimpleDelegate> source;
    Ref<ListScroller> scroller;
    // `fills` counts how often a cell was given its data, which shows rebuilds that were not
    // needed. `added` is the extra height of the first ten rows in the test that lets them grow.
    int fills = 0, added = 0;
};

TEST_F(ScrollerTest, AReloadKeepsTheRowInViewAndTheGlide) {
    source->CellSizeDel = [this](int index) { return index < 10 ? 50 + added : 50; };
    scroller->Reload();
    // Row 20 begins at 20 * 50 = 1000, so 10 of its pixels are hidden and the view ends 10 pixels
    // into row 24.
    scroller->SetScrollPosition(1010);
    RunFrame();
    EXPECT_THAT(Shown(), ElementsAre(20, 21, 22, 23, 24));
    // Ten rows above the view grow by 7 pixels, which moves row 20 from 1000 to 1070. If the
    // position stayed at 1010, row 18 would come into sight.
    added = 7;
    ++count;
    view->SetVelocity({0, 100});
    fills = 0;
    for (int i = 0; i < 5; ++i) scroller->Reload();
    RunFrame();
    EXPECT_EQ(fills, 5) << "one rebuild";
    EXPECT_THAT(Shown(), ElementsAre(20, 21, 22, 23, 24)) << "rows above have grown";
    // Read after the rebuild, because the grown rows have changed the position too. What is added
    // from here on comes from the speed alone.
    const float position = scroller->GetScrollPosition();
    RunFrame();
    EXPECT_GT(scroller->GetScrollPosition(), position + 5) << "a flick goes on";
    // Three rows, 171 pixels high with the added height, don't fill the view, so nothing is left
    // to scroll and the position has to return to 0.
    count = 3;
    scroller->Reload();
    RunFrame();
    EXPECT_THAT(Shown(), ElementsAre(0, 1, 2));
    EXPECT_EQ(scroller->GetScrollPosition(), 0);
}

TEST_F(ScrollerTest, JumpsArriveWithEveryEaseUnlessAFingerTakesOver) {
    int arrivals = 0;
    std::string tweening;
    // Writes a plus when a glide begins and a minus when it ends, so two in a row would show a
    // glide that began before the last one had ended.
    scroller->tweeningChanged = [&](ListScroller*, bool isOn) { tweening += isOn ? '+' : '-'; };
    for (int type = 0; type <= static_cast<int>(ListScroller::TweenType::InOutElastic); ++type) {
        scroller->SetScrollPosition(0);
        scroller->JumpToDataIndex(
            40, {.tween = static_cast<ListScroller::TweenType>(type), .seconds = 0.5f, .complete = [&] { ++arrivals; }});
        // Longer than the half second of the jump. Curves that swing past their target have to end
        // exactly on 40 * 50 = 2000 as well.
        RunFrames(7);
        EXPECT_EQ(scroller->GetScrollPosition(), 2000) << type;
        EXPECT_EQ(arrivals, type + 1);
    }
    // 32 curves with a beginning and an end each make 64 signs. The one kind that jumps at once
    // adds none, though its arrival is counted above.
    EXPECT_EQ(tweening.size(), 64) << "each but the one that needs no time";
    EXPECT_FALSE(tweening.find("++") != std::string::npos);
    scroller->JumpToDataIndex(60, {.scrollerOffset = 1, .cellOffset = 1});
    EXPECT_EQ(scroller->GetScrollPosition(), 61 * 50 - 200) << "the end of the row at the end of the view";
    scroller->JumpToDataIndex(1000, {});
    // The farthest position: 100 rows of 50 less the 200 of the view. A row number past the end
    // leads there too.
    EXPECT_EQ(scroller->GetScrollPosition(), 4800);

    // A jump back from 4800 that takes a second. After three frames it is still far from 0, so the
    // drag catches it on its way.
    scroller->JumpToDataIndex(0, {.tween = ListScroller::TweenType::Linear, .seconds = 1, .complete = [&] { ++arrivals; }});
    RunFrames(3);
    const int before = arrivals;
    Drag({200, 150}, {200, 160});
    RunFrames(20);
    EXPECT_EQ(arrivals, before);
    // The finger has ended the glide for good. Had it gone on afterwards, the position would be
    // near 0 by now.
    EXPECT_GT(scroller->GetScrollPosition(), 2000);
    count = 0;
    scroller->Reload();
    scroller->JumpToDataIndex(5, {.complete = [&] { ++arrivals; }});
    // `complete` is called even though there is nothing to move, and without a frame in between,
    // so a caller that waits for it isn't left hanging.
    EXPECT_EQ(arrivals, before + 1) << "an empty list has nowhere to go";
}

TEST_F(ScrollerTest, ItReportsShownRecycledAndScrolledCells) {
    std::string log;
    scroller->visibilityChanged = [&](ListCellView* cell) {
        // A cell that has gone out of use has a negative `dataIndex`, so its number can't be told
        // here. `willRecycle` comes earlier and still sees it.
        log += cell->dataIndex < 0 ? "off " : "on" + std::to_string(cell->dataIndex) + " ";
    };
    scroller->willRecycle = [&](ListCellView* cell) { log += "bye" + std::to_string(cell->dataIndex) + " "; };
    scroller->scrolled = [&](ListScroller*, Vector2, float position) {
        log += "at" + std::to_string(static_cast<int>(position)) + " ";
    };
    scroller->scrollingChanged = [&](ListScroller*, bool isOn) { log += isOn ? "begin " : "end "; };
    scroller->scrollingEnded = [&](ListScroller*, int first, int last) {
        log += std::to_string(first) + "-" + std::to_string(last);
    };
    // Moves the list by exactly one row: row 0 ends at 50 and leaves, and row 4 begins at 200 and
    // comes in.
    scroller->SetScrollPosition(50);
    // The second frame brings no movement, and that is what ends the scrolling.
    RunFrames(2);
    EXPECT_EQ(log, "bye0 off on4 begin at50 end 1-4");
    fills = 0;
    scroller->RefreshActiveCellViews();
    // A refresh gives the four active cells their data again without taking them away or fetching
    // others.
    EXPECT_EQ(fills, 4);
    EXPECT_THAT(Shown(), ElementsAre(1, 2, 3, 4));
    EXPECT_EQ(scroller->GetCellViewAtDataIndex(2)->owner.name, "2");
    EXPECT_FALSE(scroller->GetCellViewAtDataIndex(0));
}

TEST_F(ScrollerTest, ABadDataSourceEmptiesTheListAndIsLoggedOnce) {
    CapturedLog log;
    // Scrolls through twenty places after a reload, so an error that came back with every frame
    // would be counted many times. `Take` empties the log for the next case.
    const auto run = [&] {
        scroller->Reload();
        for (int i = 0; i < 20; ++i) {
            scroller->SetScrollPosition(i * 70);
            RunFrame();
        }
        return log.Take().size();
    };
    // A negative number of rows counts as none and is no error worth a message.
    count = -3;
    EXPECT_EQ(run(), 0);
    // Far more rows than a list can hold. It has to stay usable with one message, and still fetch
    // just the cells in sight.
    count = std::numeric_limits<int>::max();
    EXPECT_EQ(run(), 1);
    EXPECT_LT(Shown().size(), 6);
    count = 1000;
    // Heights that are not positive can't fill a view, however many rows there are. The smallest
    // int is among them because it has no positive counterpart.
    for (const int size : {0, -50, std::numeric_limits<int>::min()}) {
        source->CellSizeDel = [size](int) { return size; };
        EXPECT_EQ(run(), 0);
        EXPECT_THAT(Shown(), IsEmpty());
    }
    source->CellSizeDel = {};
    source->NumberOfCellsDel = []() -> int { throw std::runtime_error("no idea"); };
    EXPECT_EQ(run(), 1);
    // Each attempt asks for the next one before it fails. The list must not try again frame after
    // frame.
    source->NumberOfCellsDel = [&]() -> int {
        scroller->Reload();
        throw std::runtime_error("once more");
    };
    EXPECT_EQ(run(), 1) << "not one a frame";
    // Asks for a reload whenever it is counted, but gives a valid number, so the rows have to
    // appear all the same.
    source->NumberOfCellsDel = [&] { return scroller->Reload(), 50; };
    EXPECT_EQ(run(), 0);
    EXPECT_FALSE(Shown().empty());
    const Ref<ListViewDelegate> other = MakeAsset<ListViewDelegate>();
    other->numberOfCellsDel = [] { return 50; };
    other->cellViewSizeDel = [](int) { return 50; };
    other->cellViewDel = [&](ListScroller*, int, int) -> ListCellView* {
        // Takes a cell from the scroller and throws before handing it over. The scroller has to
        // take that cell back itself, or it would stay in sight.
        scroller->GetCellView(source->GetCellTemplate());
        throw std::runtime_error("can't fill it");
    };
    scroller->SetDataSource({other.Get(), *other});
    EXPECT_EQ(run(), 1);
    scroller->SetDataSource({source.Get(), *source});
    EXPECT_EQ(run(), 0);
    // The last position is 19 * 70 = 1330, where the view touches rows 26 to 30. More than five
    // would include cells left over from the failed calls.
    EXPECT_LE(Shown().size(), 5) << "none is left behind";
    // The view goes away while the scroller waits for the number of rows. The call still returns
    // 50, and what follows must not use the destroyed scroller.
    source->NumberOfCellsDel = [&] { return DestroyNow(&view->owner), 50; };
    scroller->Reload();
    RunFrames(2);
    EXPECT_LE(log.Take().size(), 1);
}

TEST_F(ScrollerTest, AnErrorOfAListenerDoesNotStopTheList) {
    CapturedLog log;
    // Takes arguments of whatever kind and number, so one lambda fits listeners with different
    // parameters.
    const auto fail = [](auto...) { throw std::runtime_error("on purpose"); };
    scroller->visibilityChanged = fail;
    scroller->willRecycle = fail;
    scroller->scrolled = fail;
    scroller->scrollingChanged = fail;
    scroller->tweeningChanged = fail;
    scroller->scrollingEnded = fail;
    scroller->JumpToDataIndex(20, {.tween = ListScroller::TweenType::Linear, .seconds = 0.3f});
    RunFrames(6);
    EXPECT_THAT(Shown(), ElementsAre(20, 21, 22, 23));
    // The listeners are called again after they have thrown, and their errors are logged each
    // time, unlike those of a data source.
    EXPECT_GT(log.Take().size(), 10);

    scroller->SetDataSource({});
    // Without a data source there are no rows to jump to, so the request is kept. Its `complete`
    // throws as well, which must not spoil the first fill.
    scroller->JumpToDataIndex(30, {.complete = fail});
    scroller->SetDataSource({source.Get(), *source});
    RunFrame();
    EXPECT_THAT(Shown(), ElementsAre(30, 31, 32, 33)) << "a jump that waited for the data source";
}

TEST_F(ScrollerTest, CallbacksMayAskReloadAndJumpAtAnyMoment) {
    CapturedLog log;
    scroller->willRecycle = [&](ListCellView* cell) {
        // While a cell is being given up, its row may be gone or may still have this very cell,
        // but it must not have another one already.
        const ListCellView* const shown = scroller->GetCellViewAtDataIndex(cell->dataIndex);
        EXPECT_TRUE(!shown || shown == cell);
    };
    scroller->Reload();
    RunFrame();
    int times = 0;
    const auto meddle = [&] {
        // Every third call changes the count to something from 51 to 100 and asks for a reload and
        // a jump. The third call, for instance, sets 97 rows and jumps to 21; other jumps go past
        // the end.
        if (++times % 3 != 0) return;
        count = 100 - times % 50;
        scroller->Reload();
        scroller->JumpToDataIndex(times * 7 % 100, {});
    };
    source->NumberOfCellsDel = [&] { return meddle(), count; };
    // Heights differ between even and odd rows. After 300 calls asking for them no longer meddles,
    // because a pass over more than fifty rows would otherwise keep asking for the next one.
    source->CellSizeDel = [&](int index) { return (times < 300 ? meddle() : void()), 50 + index % 2; };
    source->CellRefreshDel = [&](ListViewCell* cell, int index, int) {
        meddle();
        cell->owner.name = std::to_string(index);
    };
    scroller->visibilityChanged = [&](ListCellView*) { meddle(); };
    scroller->Reload();
    RunFrames(20);
    // Harmless callbacks again. One reload and one jump have to be enough to bring the list to
    // rest at row 10, whatever was still pending.
    source->NumberOfCellsDel = [&] { return count; };
    source->CellSizeDel = {};
    source->CellRefreshDel = [](ListViewCell* cell, int index, int) { cell->owner.name = std::to_string(index); };
    scroller->visibilityChanged = {};
    scroller->Reload();
    scroller->JumpToDataIndex(10, {});
    RunFrame();
    EXPECT_THAT(Shown(), ElementsAre(10, 11, 12, 13));
    EXPECT_THAT(log.Take(), IsEmpty());
}

TEST_F(ScrollerTest, ACellThatHasLeftIsNotFilledAgain) {
    scroller->SetScrollPosition(2000);
    RunFrame();
    source->CellRefreshDel = [](ListViewCell*, int index, int) { EXPECT_GE(index, 0); };
    // Goes over the children of the content whether they are in use or not. A cell that was given
    // up has a negative index, and the callback must not be asked to fill such a row.
    for (const SceneObject* cell : view->content->owner.GetChildren()) cell->GetComponent<ListCellView>()->RefreshCellView();
}

TEST_F(ScrollerTest, MovingCellsAllocatesNothing) {
    const auto scroll = [this](int frames) {
        for (int i = 0; i < frames; ++i) {
            // Twenty frames forward and twenty back, 20 pixels each, so the list travels 400
            // pixels or eight rows and returns. Cells are recycled at both ends of the view.
            view->content->SetAnchoredPosition(view->content->GetAnchoredPosition() + Vector2(0, i % 40 < 20 ? 20 : -20));
            RunFrame();
        }
    };
    // Does nothing, so that names made from numbers don't add allocations of their own.
    source->CellRefreshDel = [](ListViewCell*, int, int) {};
    // Two full rounds beforehand, so that the cells and buffers needed on this way exist before
    // the counting begins. The measured rounds repeat it exactly.
    scroll(80);
    const int before = CountAllocations();
    scroll(80);
    EXPECT_EQ(CountAllocations(), before);
}

using ListsTest = ListFixture;

TEST_F(ListsTest, AGridThatMovesAllocatesNothing) {
    GridView& grid = AddList<GridView>(true);
    grid.scrollDirection = GridView::ScrollDirectionEnum::Vertical;
    // Five columns fill the width. A step of 20 is less than a line of 22, so the first line is
    // still partly in sight after one step and gone after two: some frames move cells and others
    // don't.
    grid.cellSize = {40, 22};
    grid.arrangeCount = 5;
    view->owner.SetActive(false);
    auto& source = *view->owner.AddComponent<PageViewSimpleDelegate>();
    SceneObject& pattern = Add("pattern", {0, 0, 40, 22});
    AddImage(pattern);
    source.cellTemplate = &pattern;
    // 400 lines are 8800 pixels high, so the 400 pixels of the movement stay far from the end.
    source.NumberOfCellsDel = [] { return 2000; };
    source.CellRefreshDel = [](int, SceneObject*) {};
    view->owner.SetActive(true);
    grid.Reload();
    const auto scroll = [this](int frames) {
        for (int i = 0; i < frames; ++i) {
            view->content->SetAnchoredPosition(view->content->GetAnchoredPosition() + Vector2(0, i % 40 < 20 ? 20 : -20));
            RunFrame();
        }
    };
    scroll(80);
    const int before = CountAllocations();
    scroll(80);
    EXPECT_EQ(CountAllocations(), before);
}

TEST_F(ListsTest, CommonScrollViewsScrollAndShareAContextWithTheirCells) {
    // The second scroll view takes the same place on the screen, so the first one is switched off.
    view->owner.SetActive(false);
    SceneObject& object = Add("second", {100, 50, 200, 200});
    const auto* list = object.AddComponent<engine::scrolling::CommonScrollView>();
    auto* scroller = object.AddComponent<engine::scrolling::Scroller>();
    auto* pattern = Add("pattern", {0, 0, 200, 50}).AddComponent<engine::scrolling::CommonCell>();
    const Ref<ListViewDelegate> source = MakeAsset<ListViewDelegate>();
    source->numberOfCellsDel = [] { return 100; };
    source->cellViewSizeDel = [](int) { return 50; };
    source->cellViewDel = [&](ListScroller* each, int, int) { return each->GetCellView(pattern); };
    scroller->SetDataSource({source.Get(), *source});
    // Asked before the list has been built, so the first frame has to show row 40 straight away.
    scroller->JumpToDataIndex(40, {});
    RunFrame();
    EXPECT_EQ(scroller->GetStartIndex(), 40);
    // Written after the cells were made. A cell that had received a copy of the context at that
    // time would not see the 41.
    list->context->selectedIndex = 41;
    const auto* cell = As<engine::scrolling::CommonCell>(scroller->GetCellViewAtDataIndex(41));
    ASSERT_TRUE(cell);
    EXPECT_EQ(cell->FindContext()->selectedIndex, cell->dataIndex);
    // The pattern lies outside the list, so a search from there has to end with nothing instead of
    // another view's context.
    EXPECT_FALSE(pattern->FindContext());
}

}    // namespace
}    // namespace client
