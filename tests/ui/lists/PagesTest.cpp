/*
 * Turns pages by drags, toggles and direct jumps, and checks that the cell in sight, the current
 * page and the toggle that is on agree. One set of drags runs over grids, a vertical page view and
 * scrollers, so that they behave alike. The page component is attached while the view is off and
 * told to jump at once, which makes each run begin with a jump that had to wait. Further tests
 * hide or destroy a list in the middle of a turn, and the last two look at the data sources that
 * supply the cells.
 */
#include "engine/ui/controls/ToggleGroup.h"
#include "support/CapturedLog.h"
#include "ui/lists/ListFixture.h"
#include "ui/lists/ListViewPageScroll.h"
#include "ui/lists/ListViewPageScroll2.h"
#include "ui/lists/ListViewSimpleDelegate.h"
#include "ui/lists/PageViewSimpleDelegate.h"

namespace client {
namespace {

using testing::ElementsAre;

/// Pages that fill the view, with a toggle for each.
class PagesTest : public ListFixture {
protected:
    PagesTest() {
        for (int i = 0; i < 3; ++i) toggles.emplace_back(Add("toggle", {i * 50.0f, 0, 40, 40}).AddComponent<Toggle>());
        for (const Ref<Toggle>& toggle : toggles) AddImage(toggle->owner);
        count = 3;
    }

    template <class Pages>
    Pages& AddPages() {
        // The view stays off until the toggles and the page size are set, so the component wakes
        // with them in place. The jump made meanwhile has to be remembered until the list can show
        // it.
        view->owner.SetActive(false);
        Pages& pages = *view->owner.AddComponent<Pages>();
        pages.pageToggles = toggles;
        pages.pageCellNumber = 1;
        pages.JumpToPageImmidate(2);
        view->owner.SetActive(true);
        RunFrame();
        EXPECT_EQ(Shown().front(), 2) << "chosen while the list was hidden";
        // Added after the first jump, so `jumps` counts from 0 for what the test itself does.
        pages.JumpToPageEvent.AddListener([this] { ++jumps; });
        return pages;
    }

    void DragSlowly(Vector2 way) {
        const Vector2 from{200, 150};
        Input::MoveMouse(from);
        Input::PressMouse(0);
        RunFrame();
        // Twenty steps with a frame for each: a drag of 100 pixels moves 5 a frame. The finger is
        // slow when it lets go, so the distance decides and not the speed.
        for (int i = 1; i <= 20; ++i) {
            Input::MoveMouse(from + way * (static_cast<float>(i) / 20));
            RunFrame();
        }
        Input::ReleaseMouse(0);
        RunFrame();
    }
    int PageAfter(ListPages& pages) {
        // Gives the turn time to end. After that a single cell may be in sight, so a list that
        // stopped between two pages fails here.
        for (int i = 0; i < 20; ++i) RunFrame();
        EXPECT_THAT(Shown(), ElementsAre(pages.GetNowPage()));
        EXPECT_TRUE(toggles[pages.GetNowPage()]->IsOn());
        return pages.GetNowPage();
    }
    /// `forward` is the direction in which the finger drags to see the next page.
    void TryDrags(ListPages& pages, Vector2 forward) {
        pages.JumpToPageImmidate(0);
        EXPECT_EQ(PageAfter(pages), 0);
        // From the first page this drag pulls against the beginning of the list, which has to
        // spring back.
        DragSlowly(forward * -100.0f);
        EXPECT_EQ(PageAfter(pages), 0) << "there is nothing before it";
        // Half of a page of 200 pixels is enough for a turn, even when the finger is slow.
        DragSlowly(forward * 100.0f);
        EXPECT_EQ(PageAfter(pages), 1);
        DragSlowly(forward * 20.0f);
        EXPECT_EQ(PageAfter(pages), 1) << "too short and slow";
        // Shorter than the slow drags that turn a page, but fast, so the speed makes up for the
        // distance.
        Drag({200, 150}, Vector2(200, 150) + forward * 90.0f);
        EXPECT_EQ(PageAfter(pages), 2);
        // Page 2 is the last of the three, so a drag onwards has to end where it began.
        DragSlowly(forward * 100.0f);
        EXPECT_EQ(PageAfter(pages), 2);
        DragSlowly(forward * -100.0f);
        EXPECT_EQ(PageAfter(pages), 1);

        const int before = jumps;
        // Makes sure that the click switches the toggle on. The point lies in the first toggle,
        // which covers 0 to 40 in both directions.
        toggles[0]->SetIsOn(false);
        Click({20, 20});
        EXPECT_EQ(PageAfter(pages), 0);
        EXPECT_EQ(jumps, before + 1) << "the toggle is switched on without another jump";
        // Pages run from 0 to 2, so neither number is a page. Such calls have to be ignored
        // without an event.
        pages.JumpToPage(3);
        pages.JumpToPage(-1);
        EXPECT_EQ(jumps, before + 1);
    }

    std::vector<Ref<Toggle>> toggles;
    int jumps = 0;
};

TEST_F(PagesTest, AListViewTurnsByDragsAndToggles) {
    for (const bool isVertical : {false, true}) {
        GridView& grid = AddList<GridView>(isVertical);
        grid.scrollDirection = isVertical ? GridView::ScrollDirectionEnum::Vertical : GridView::ScrollDirectionEnum::Horizontal;
        grid.cellSize = {200, 200};
        grid.Reload();
        auto& pages = AddPages<ListViewPageScroll2>();
        // The next page comes from below in a vertical grid, so the finger drags up. In a
        // horizontal one it comes from the right, so the finger drags left.
        TryDrags(pages, isVertical ? Vector2(0, 1) : Vector2(-1, 0));
        // The page component goes before the list it works on, and the list before its content.
        // `spare` would otherwise hand destroyed cells to the next round.
        DestroyNow(&pages);
        DestroyNow(&grid);
        DestroyNow(&view->content->owner);
        spare.clear();
    }
    // A vertical `PageView` begins at the bottom.
    PageView& view = AddList<PageView>(true);
    // From here on the local `view` is the page view and hides the scroll view of the fixture,
    // which `AddPages` goes on using.
    view.pageDirection = PageView::PageDirectionEnum::Vertical;
    view.pageSize = {200, 200};
    view.Reload();
    auto& pages = AddPages<ListViewPageScroll2>();
    TryDrags(pages, {0, -1});

    ToggleGroup& group = *canvas->owner.AddComponent<ToggleGroup>();
    for (const Ref<Toggle>& toggle : toggles) toggle->SetGroup(&group);
    // The whole canvas is off now, the toggles as well as the list. The jump has to reach both
    // once the window is back.
    canvas->owner.SetActive(false);
    pages.JumpToPage(0);
    canvas->owner.SetActive(true);
    EXPECT_EQ(PageAfter(pages), 0) << "chosen while the window was closed";
}

TEST_F(PagesTest, AScrollerTurnsByDragsAndToggles) {
    SceneObject& pattern = Add("pattern", {0, 0, 200, 200});
    pattern.SetActive(false);
    for (const bool isVertical : {false, true}) {
        view->isHorizontal = !isVertical;
        view->isVertical = isVertical;
        view->owner.SetActive(false);
        auto& source = *view->owner.AddComponent<ListViewSimpleDelegate>();
        // Both rounds share the pattern, so the second one has to find the cell component that the
        // first one added.
        source.SetCellTemplate(pattern.GetOrAddComponent<ListViewCell>());
        source.NumberOfCellsDel = [this] { return count; };
        // Names the cells after their numbers, as `Shown` expects, because the data source takes
        // the place of the pool in the fixture.
        source.CellRefreshDel = [](ListViewCell* cell, int index, int) { cell->owner.name = std::to_string(index); };
        auto& pages = AddPages<ListViewPageScroll>();
        TryDrags(pages, isVertical ? Vector2(0, 1) : Vector2(-1, 0));
        // Returning false forbids the turn. The same drag turned the page in `TryDrags`, so the
        // callback alone makes the difference.
        pages.SetChangeAction([](float) { return false; });
        DragSlowly(isVertical ? Vector2(0, 100) : Vector2(-100, 0));
        EXPECT_EQ(PageAfter(pages), 0) << "the callback has refused";
        DestroyNow(&pages);
        DestroyNow(&source);
        // The test never adds the scroller itself: it is there once the data source is. It has to
        // go too, or the next round would find the old one.
        DestroyNow(view->owner.GetComponent<ListScroller>());
        DestroyNow(&view->content->owner);
    }
}

TEST_F(PagesTest, AScrollerThatIsHiddenDuringATurnShowsThePageAfterwards) {
    SceneObject& pattern = Add("pattern", {0, 0, 200, 200});
    pattern.SetActive(false);
    view->isVertical = false;
    view->owner.SetActive(false);
    auto& source = *view->owner.AddComponent<ListViewSimpleDelegate>();
    source.SetCellTemplate(pattern.AddComponent<ListViewCell>());
    source.NumberOfCellsDel = [this] { return count; };
    source.CellRefreshDel = [](ListViewCell* cell, int index, int) { cell->owner.name = std::to_string(index); };
    auto& pages = AddPages<ListViewPageScroll>();
    pages.JumpToPage(1);
    RunFrame();
    EXPECT_EQ(jumps, 0);
    view->owner.SetActive(false);
    // Hiding the list ends the turn at once, and the arrival is reported in that very call, not
    // when the list comes back.
    EXPECT_EQ(jumps, 1);
    view->owner.SetActive(true);
    EXPECT_EQ(PageAfter(pages), 1);
    EXPECT_EQ(jumps, 1);

    Input::MoveMouse({200, 150});
    Input::PressMouse(0);
    RunFrame();
    // The finger has moved 40 pixels when the list goes away, and it lets go while the list can't
    // hear of it. The drag must not live on afterwards.
    for (int i = 1; i <= 4; ++i) {
        Input::MoveMouse({200 - i * 10, 150});
        RunFrame();
    }
    view->owner.SetActive(false);
    Input::ReleaseMouse(0);
    RunFrame();
    view->owner.SetActive(true);
    EXPECT_EQ(PageAfter(pages), 1) << "hidden under a finger";
    jumps = 1;

    pages.JumpToPage(2);
    RunFrame();
    // Destroying also switches the list off, but unlike hiding it must not report the page as
    // reached.
    DestroyNow(&view->owner);
    EXPECT_EQ(jumps, 1) << "no list has arrived";
}

TEST_F(PagesTest, AScrollerCanCountFromThePageOfTheLastJump) {
    SceneObject& pattern = Add("pattern", {0, 0, 200, 50});
    pattern.SetActive(false);
    view->isVertical = false;
    view->owner.SetActive(false);
    auto& source = *view->owner.AddComponent<ListViewSimpleDelegate>();
    source.SetCellTemplate(pattern.AddComponent<ListViewCell>());
    source.NumberOfCellsDel = [] { return 9; };
    source.CellSizeDel = [](int) { return 50; };
    source.CellRefreshDel = [](ListViewCell* cell, int index, int) { cell->owner.name = std::to_string(index); };
    auto& pages = AddPages<ListViewPageScroll>();
    // Nine cells of 50 are 450 wide and can scroll by 250. Page 1 begins at 4 * 50 = 200, which is
    // 0.8; the nearest of three evenly spread pages would be 0.8 * 2 = 1.6, rounded to 2.
    pages.pageCellNumber = 4;
    pages.needCalcPage = false;
    // The last page has a single cell, so the second one is at 80 % of the way. It must not be taken for the third.
    pages.JumpToPageImmidate(1);
    RunFrame();
    EXPECT_NEAR(view->GetNormalizedPosition().x, 0.8f, 0.01f);
    // One page back from page 1 is page 0. Counted from page 2, the drag would end on page 1.
    DragSlowly({100, 0});
    EXPECT_EQ(pages.GetNowPage(), 0);
}

TEST_F(PagesTest, AFlickTurnsOnePageOfASensitiveView) {
    PageView& pages = AddList<PageView>(false);
    pages.pageSize = {200, 200};
    view->owner.SetActive(false);
    auto& source = *view->owner.AddComponent<PageViewSimpleDelegate>();
    source.cellTemplate = &Add("pattern", {0, 0, 10, 10});
    source.cellTemplate->SetActive(false);
    source.highSensitivity = true;
    // Five pages and not the three of the fixture: the data source answers the list instead of the
    // callbacks from `AddList`.
    source.NumberOfCellsDel = [] { return 5; };
    source.CellRefreshDel = [](int index, SceneObject* go) { go->name = std::to_string(index); };
    view->owner.SetActive(true);
    pages.Reload();
    pages.JumpToIndex(2, 0, -1);
    RunFrame();
    // Thirty pixels are less than a sixth of a page, so the turn comes from the speed and
    // `highSensitivity`.
    Drag({200, 150}, {170, 150});
    for (int i = 0; i < 20; ++i) RunFrame();
    EXPECT_THAT(Shown(), ElementsAre(3));
    view->SetVelocity({5, 0});
    // Called directly, so that the speed at the end of the drag is exactly the one set above.
    source.OnEndDrag(*MakeAsset<PointerEventData>());
    EXPECT_FALSE(pages.IsJumping()) << "not fast enough";
}

TEST_F(PagesTest, DataSourcesTellErrorsOnceAndGoOn) {
    CapturedLog log;
    view->owner.SetActive(false);
    auto& source = *view->owner.AddComponent<ListViewSimpleDelegate>();
    view->owner.SetActive(true);
    EXPECT_EQ(source.GetCellViewSize(nullptr, 0), 10) << "without a template";
    RunFrame();
    EXPECT_EQ(view->content->GetSize().y, 0) << "no callback tells the number of entries";
    SceneObject& pattern = Add("1", {0, 0, 200, 50});
    pattern.SetActive(false);
    source.SetCellTemplate(pattern.AddComponent<ListViewCell>());
    count = 100;
    source.NumberOfCellsDel = [this] { return count; };
    // When the size can't be had, the height of the template serves instead: 100 rows of 50 make
    // the 5000 pixels checked at the end.
    source.CellSizeDel = [](int) -> int { throw std::runtime_error("no size"); };
    source.CellRefreshDel = [](ListViewCell*, int, int) { throw std::runtime_error("no picture"); };
    ListScroller& scroller = *view->owner.GetComponent<ListScroller>();
    scroller.Reload();
    for (int i = 0; i < 50; ++i) {
        scroller.SetScrollPosition(i * 60);
        RunFrame();
    }
    EXPECT_THAT(log.Take(), ElementsAre("CellSizeDel: no size", "CellRefreshDel: no picture"));
    // The last position is 49 * 60 = 2940. The view then reaches to 3140 and touches rows 58 to
    // 62, which are five.
    EXPECT_EQ(scroller.GetEndIndex() - scroller.GetStartIndex(), 5);
    EXPECT_EQ(view->content->GetSize().y, 5000);
}

TEST_F(PagesTest, ASpareCellTooManyIsDestroyed) {
    CapturedLog log;
    GridView& grid = AddList<GridView>(true);
    grid.scrollDirection = GridView::ScrollDirectionEnum::Vertical;
    grid.cellSize = {10, 10};
    // 101 cells in lines of 11 make ten lines, 100 pixels high, so the whole list is in sight and
    // needs 101 cells at once.
    grid.arrangeCount = 11;
    view->owner.SetActive(false);
    auto& source = *view->owner.AddComponent<PageViewSimpleDelegate>();
    source.cellTemplate = &Add("0", {0, 0, 10, 10});
    view->owner.SetActive(true);
    source.NumberOfCellsDel = [this] { return count; };
    // With a count of 0 the 101 cells come back together. A hundred stay as spare children of the
    // content, and the one left over is destroyed with a message.
    for (const int each : {101, 0}) {
        count = each;
        grid.Reload();
        RunFrame();
    }
    EXPECT_THAT(log.Take(), ElementsAre("MaxFreeSceneObjCount = 100, need expanded !"));
    EXPECT_EQ(view->content->owner.GetChildren().size(), 100);
}

}    // namespace
}    // namespace client
