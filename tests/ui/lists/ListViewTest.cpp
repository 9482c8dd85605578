/*
 * Runs grids, rows and pages inside a real scroll view, frame by frame, and checks which cells are
 * in sight and where the content has come to rest. Reloads and jumps are requests: a test sets
 * `count` and the sizes, asks, and runs a frame before it looks. The tests cover the reuse of
 * cells, the merging of reloads, jumps with and without a glide, snapping and the scaling of
 * pages. The last one feeds the list with callbacks that throw, return null, reload or destroy the
 * view, and counts what is logged.
 */
#include "support/CapturedLog.h"
#include "ui/lists/ListFixture.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class ListViewTest : public ListFixture {
protected:
    // Two cells of 100 x 50 make a line as wide as the view, and four lines fill its height, so
    // eight cells show at rest and ten when a line is cut. Cell `i` lies `i / 2 * 50` pixels below
    // the beginning.
    GridView& AddGrid() {
        GridView& grid = AddList<GridView>(true);
        grid.scrollDirection = GridView::ScrollDirectionEnum::Vertical;
        grid.cellSize = {100, 50};
        grid.arrangeCount = 2;
        return grid;
    }
    void RunFrames(int frames) {
        while (frames-- > 0) RunFrame();
    }
    /// The distance from the beginning of the content to that of the view.
    float Hidden() const {
        // Corner 1 is at the top and y grows upwards, so the value grows as the list scrolls on:
        // 505 means that ten lines and 5 pixels lie above the view.
        return RectOf(view->content->owner).GetWorldCorners()[1].y - view->GetViewRect().GetWorldCorners()[1].y;
    }
};

TEST_F(ListViewTest, CellsAreUsedAgainAndOnlyForWhatComesIntoSight) {
    GridView& grid = AddGrid();
    count = 2000;
    grid.Reload();
    grid.JumpToIndex(0, 0, -1);
    RunFrame();
    EXPECT_THAT(Shown(), ElementsAre(0, 1, 2, 3, 4, 5, 6, 7));
    const int first = made;
    for (int i = 0; i < 100; ++i) {
        grid.JumpToIndex(i * 20, 10, -1);
        RunFrame();
    }
    EXPECT_EQ(made, first + 2) << "one more line, as two are cut";
    EXPECT_EQ(grid.GetActiveCells().front()->name, "1980");
    count = 0;
    grid.Reload();
    RunFrame();
    EXPECT_THAT(Shown(), IsEmpty());
}

TEST_F(ListViewTest, SeveralReloadsCauseOneRebuildAndOneCallback) {
    GridView& grid = AddGrid();
    count = 4;
    int questions = 0, ends = 0;
    // The comma counts the question and then returns the number of cells, so `questions` tells how
    // often the list was rebuilt.
    grid.CellCountDel = [&] { return ++questions, count; };
    for (int i = 0; i < 5; ++i)
        grid.Reload([&] {
            ++ends;
            // A reload from within the callback of a reload. Its own callback would raise `ends`
            // to 2 if it were kept.
            if (ends < 3) grid.Reload([&] { ++ends; });
        });
    RunFrame();
    EXPECT_EQ(ends, 1) << "the one that it gives itself is forgotten";
    EXPECT_EQ(questions, 2) << "the list that it asks for is made all the same";
    EXPECT_THAT(Shown(), ElementsAre(0, 1, 2, 3));
}

TEST_F(ListViewTest, JumpsEndAtTheirIndexAndOffset) {
    GridView& grid = AddGrid();
    // `count` is still 0 here, so the jump has no target and has to be dropped rather than wait
    // for cells.
    grid.JumpToIndex(5, 0, -1);
    grid.Reload();
    RunFrame();
    EXPECT_FALSE(grid.IsJumping()) << "an empty list has no place to go to";
    count = 100;
    grid.Reload();
    grid.JumpToIndex(20, 5, -1);
    RunFrame();
    EXPECT_NEAR(Hidden(), 505, 0.1f);
    // An index past the end leads to the last line. The speed of 3 would make a horizontal list
    // glide, but one frame is enough here.
    grid.JumpToIndex(1000, 0, 3);
    RunFrame();
    EXPECT_EQ(view->GetNormalizedPosition().y < 0.01f, true) << "vertical lists don't glide, and end with their last line";
    grid.JumpToIndex(-1, 0, -1);
    RunFrame();
    EXPECT_LT(view->GetNormalizedPosition().y, 0.01f) << "a negative index cancels the jump";
}

TEST_F(ListViewTest, AJumpToOneOfTheLastCellsShowsNoEmptySpace) {
    GridView& grid = AddGrid();
    count = 100;
    grid.Reload();
    grid.JumpToIndex(98, 0, -1);
    RunFrame();
    EXPECT_NEAR(Hidden(), 2300, 0.1f) << "the end of the list";
    view->movement = ScrollMovement::Unrestricted;
    grid.JumpToIndex(98, 0, -1);
    RunFrame();
    EXPECT_NEAR(Hidden(), 2450, 0.1f) << "the cell itself";
}

TEST_F(ListViewTest, AHorizontalListGlides) {
    PageView& pages = AddList<PageView>(false);
    pages.pageSize = {100, 200};
    count = 11;
    pages.Reload();
    pages.JumpToIndex(0, 0, -1);
    RunFrame();
    // Page 5 of 11 lies at 5 / 10 = 0.5 of the way. Three frames reach 0.3; three more would pass
    // the target, so the glide has to stop on it and not run on.
    pages.JumpToIndex(5, 0, 1);
    RunFrames(3);
    EXPECT_TRUE(pages.IsJumping());
    EXPECT_NEAR(view->GetNormalizedPosition().x, 0.3f, 0.01f) << "a tenth of its length each tenth of a second";
    RunFrames(3);
    EXPECT_FALSE(pages.IsJumping());
    EXPECT_NEAR(view->GetNormalizedPosition().x, 0.5f, 0.001f);
    EXPECT_EQ(pages.GetActiveCellsMiddleIndex(), 5);
}

TEST_F(ListViewTest, AGlideToOneOfTheLastCellsEndsAtTheEndOfTheList) {
    GridView& grid = AddList<GridView>(false);
    grid.cellSize = {50, 200};
    count = 20;
    grid.Reload();
    grid.JumpToIndex(0, 0, -1);
    RunFrame();
    // Cell 18 begins at 18 * 50 = 900, but 20 cells are 1000 wide and can scroll by 800 at most. A
    // glide that waited to reach 900 would never end.
    grid.JumpToIndex(18, 0, 1);
    RunFrames(15);
    EXPECT_FALSE(grid.IsJumping());
    EXPECT_NEAR(view->GetNormalizedPosition().x, 1, 0.001f);
}

TEST_F(ListViewTest, WhatWasScrolledWhileTheListWasOffShowsWhenItIsOn) {
    GridView& grid = AddGrid();
    count = 100;
    grid.Reload();
    grid.JumpToIndex(0, 0, -1);
    RunFrame();
    view->owner.SetActive(false);
    // A vertical position of 0 is the end of the list. The list is off at this moment and has to
    // notice the new place once it is on again.
    view->SetNormalizedPosition({0, 0});
    view->owner.SetActive(true);
    RunFrames(2);
    EXPECT_EQ(Shown().back(), 99);
}

TEST_F(ListViewTest, VerticalRowsAndPagesBeginAtTheBottomAndJumpThere) {
    LinearView& row = AddList<LinearView>(true);
    row.scrollDirection = LinearView::ScrollDirectionEnum::Vertical;
    // Cells of unequal height, from 20 to 69 pixels, so the place of a cell is the sum of the
    // heights before it and not a product.
    row.GetCellSizeDel = [](int index) { return Vector2(200, 20 + index); };
    count = 50;
    row.Reload();
    row.JumpToIndex(0, 0, -1);
    RunFrame();
    EXPECT_EQ(Shown().front(), 0);
    row.JumpToIndex(30, 0, -1);
    RunFrame();
    // Corner 0 is at the bottom, where this list begins. Cell 30 is the second active one, as a
    // cell before it is still kept at the edge.
    EXPECT_NEAR(row.GetActiveCells()[1]->GetTransform().GetPosition().y, view->GetViewRect().GetWorldCorners()[0].y, 0.1f);
    EXPECT_EQ(row.GetActiveCells()[1]->name, "30");
}

TEST_F(ListViewTest, SnappingRestsAtALineOrAPageButNotUnderAFinger) {
    GridView& grid = AddGrid();
    grid.snapping = true;
    count = 100;
    grid.Reload();
    grid.JumpToIndex(20, 0, -1);
    RunFrame();
    // Twenty pixels are less than a line of 50, so without snapping the grid could rest between
    // two lines.
    Drag({200, 150}, {200, 130});
    RunFrames(60);
    EXPECT_NEAR(std::remainder(Hidden(), 50), 0, 0.01f);
    // Stands for a finger that has gone down and doesn't move. The position leaves 2300 * 0.483 =
    // 1110.9 pixels hidden, between the lines at 1100 and 1150, and must stay exactly there.
    grid.OnBeginDrag(*MakeAsset<PointerEventData>());
    view->SetNormalizedPosition({0, 0.517f});
    const float place = Hidden();
    RunFrames(5);
    EXPECT_EQ(Hidden(), place);
    // The list goes before the content that holds its cells. `spare` still refers to cells of the
    // old list, so it is emptied before `AddList` makes new content.
    DestroyNow(&grid);
    DestroyNow(&view->content->owner);
    spare.clear();

    PageView& pages = AddList<PageView>(false);
    pages.pageSize = {120, 200};
    pages.spacing = 10;
    pages.snapping = true;
    pages.snapSpeed = 5;
    count = 9;
    pages.Reload();
    RunFrame();
    Drag({150, 150}, {240, 150});
    RunFrames(60);
    // Nine pages have eight steps between them, so at rest the position times 8 is a whole number.
    EXPECT_NEAR(std::remainder(view->GetNormalizedPosition().x * 8, 1), 0, 0.001f);
}

TEST_F(ListViewTest, PagesShrinkAwayFromTheMiddle) {
    PageView& pages = AddList<PageView>(false);
    pages.pageSize = {100, 100};
    pages.scaleRange = 400;
    pages.pageScale = 0.75f;
    count = 5;
    pages.Reload();
    pages.JumpToIndex(2, 0, -1);
    RunFrame();
    ASSERT_THAT(Shown(), ElementsAre(1, 2, 3));
    const auto scale = [&](int cell) { return pages.GetActiveCells()[cell]->GetTransform().GetLocalScale().x; };
    EXPECT_NEAR(scale(1), 1, 1e-4f);
    EXPECT_NEAR(scale(0), 0.8f, 1e-4f) << "a quarter of the range away";
    // 0.6 of four steps is 2.4, so page 1 is 1.4 pages or 140 pixels from the middle. That is far
    // enough for `pageScale` to be the limit.
    view->SetNormalizedPosition({0.6f, 0});
    RunFrame();
    RunFrame();
    EXPECT_NEAR(scale(0), 0.75f, 1e-4f) << "no smaller than that";
}

TEST_F(ListViewTest, BadCallbacksStopTheirListAndAreLoggedOnce) {
    CapturedLog log;
    GridView& grid = AddGrid();
    // Scrolls through ten places after a reload, so an error that came back with each frame would
    // be counted several times. `Take` also clears the log, which makes the next count start from
    // nothing.
    const auto run = [&] {
        grid.Reload();
        RunFrame();
        for (int i = 0; i < 10; ++i) {
            view->SetNormalizedPosition({0, 0.1f * static_cast<float>(i)});
            RunFrame();
        }
        return log.Take().size();
    };
    count = -5;
    EXPECT_EQ(run(), 0);
    // The number of lines and the height must not overflow. One message is expected, and no more
    // cells than the view needs.
    count = std::numeric_limits<int>::max();
    EXPECT_EQ(run(), 1);
    EXPECT_LT(Shown().size(), 15);
    count = 100;
    // Kept because the cases below replace the callback, and the list has to work again once it is
    // back.
    const auto good = grid.GetCellDel;
    grid.GetCellDel = [](int) -> SceneObject* { throw std::runtime_error("no cell"); };
    EXPECT_EQ(run(), 1);
    grid.GetCellDel = [](int) -> SceneObject* { return nullptr; };
    EXPECT_EQ(run(), 0);
    // The reload asks for another rebuild, which would throw again. The list must not go round in
    // that circle.
    grid.GetCellDel = [&](int) -> SceneObject* {
        grid.Reload();
        throw std::runtime_error("once more");
    };
    EXPECT_EQ(run(), 1) << "not one a frame";
    grid.GetCellDel = good;
    grid.Reload([] { throw std::runtime_error("only a listener"); });
    RunFrame();
    EXPECT_EQ(log.Take().size(), 1);
    grid.JumpToIndex(80, 0, -1);
    RunFrame();
    EXPECT_EQ(Shown().front(), 80) << "the list goes on";
    grid.cellSize = {0, 0};
    EXPECT_EQ(run(), 0);
    EXPECT_LE(Shown().size(), 1000);
    grid.cellSize = {100, 50};
    EXPECT_EQ(run(), 0);
    const auto recycle = grid.RecycleCellDel;
    grid.RecycleCellDel = [](int, SceneObject*) { throw std::runtime_error("don't want it"); };
    EXPECT_EQ(run(), 1);
    EXPECT_THAT(Shown(), IsEmpty());
    grid.RecycleCellDel = recycle;
    EXPECT_EQ(run(), 0);
    EXPECT_THAT(Shown().size(), 10);
    // The view goes away while its list is being built. The frames after that must not touch the
    // destroyed list.
    grid.GetCellDel = [&](int index) {
        DestroyNow(&view->owner);
        return good(index);
    };
    grid.Reload();
    RunFrame();
    RunFrame();
    EXPECT_LE(log.Take().size(), 1);
}

}    // namespace
}    // namespace client
