/*
 * Puts each kind of list through random scrolls, drags, resizes and reloads, and compares the
 * cells on show with places computed independently of the list. Each test sets up a list and a
 * function `place` with the expected rectangle of an entry; `Try` makes the random steps and
 * `Judge` checks the cells after each. `Judge` recognises a cell by its object name, which has to
 * be the index of its entry. The spacing and sizes set on a list must agree with the numbers in
 * its `place`.
 */
#include "ui/lists/ListFixture.h"

namespace client {
namespace {

/// Random scrolls, resizes and reloads, compared with the place where each single entry has to be.
class CoverTest : public ListFixture {
protected:
    // From 0 to `sides` - 1; `sides` must be above 0.
    int Roll(int sides) { return static_cast<int>(random() % static_cast<unsigned>(sides)); }

    /// `place` returns the rectangle of an entry in the content. `inLine` is the number of entries in a line.
    void Try(const std::function<void()>& reload, const std::function<Rectangle(int)>& place, int inLine) {
        reload();
        for (int step = 0; step < 150; ++step) {
            // Half of all rolls, 3 to 5, jump to a new position.
            switch (Roll(6)) {
                case 0:
                    // One time in three there are just 0 to 2 entries, so that empty lists and
                    // those shorter than the view come up often.
                    count = Roll(Roll(3) == 0 ? 3 : 80);
                    reload();
                    break;
                case 1:
                    RectOf(view->owner).SetSizeDelta({60.0f + Roll(240), 60.0f + Roll(240)});
                    reload();    // the size of the entries depends on that of the view
                    break;
                case 2:
                    Drag({200, 150}, {200.0f + Roll(300) - 150, 150.0f + Roll(300) - 150});
                    break;
                default:
                    view->SetNormalizedPosition(Vector2(Roll(101), Roll(101)) * 0.01f);
            }
            RunFrame();
            Judge(place, inLine);
            // Ends the run at the first bad step, before one mistake is reported over and over. It
            // leaves `Try` but not the test, whose later rounds then stop at step 0.
            if (HasFailure()) FAIL() << "in step " << step;
        }
    }

    void Judge(const std::function<Rectangle(int)>& place, int inLine) const {
        const RectTransform& content = *view->content;
        // Everything is measured from the left bottom corner of the content, as the rectangles
        // from `place` are.
        const Vector2 corner(content.GetWorldCorners()[0]);
        const auto viewCorners = view->GetViewRect().GetWorldCorners();
        const Rectangle window{viewCorners[0].x - corner.x, viewCorners[0].y - corner.y, viewCorners[2].x - viewCorners[0].x,
                               viewCorners[2].y - viewCorners[0].y};
        // Inactive cells are kept for later use and do not count. Two active cells with the same
        // index are an error even if they lie on top of each other.
        std::map<int, const SceneObject*> cells;
        for (const SceneObject* cell : content.owner.GetChildren())
            if (cell->IsActive() && !cells.emplace(std::stoi(cell->name), cell).second)
                ADD_FAILURE() << cell->name << " shows twice";
        int seen = 0;
        for (int index = 0; index < count; ++index) {
            const Rectangle wanted = place(index);
            // Entries that reach into the window by less than 0.1 are not demanded, as rounding
            // may decide about them.
            const bool isInColumn = wanted.x < window.Right() - 0.1f && wanted.Right() > window.x + 0.1f;
            const bool isInRow = wanted.y < window.Top() - 0.1f && wanted.Top() > window.y + 0.1f;
            const bool isSeen = isInColumn && isInRow;
            // Only the scrolling direction counts here: if a grid shows one cell of a line, the
            // others exist too, even beyond the side of the view.
            seen += view->isHorizontal ? isInColumn : isInRow;    // a visible line has all of its cells
            const auto cell = cells.find(index);
            EXPECT_TRUE(cell != cells.end() || !isSeen) << "there is a gap where " << index << " of " << count << " should be";
            // A missing cell is fine out of sight, but one that exists must be in its right place
            // even there.
            if (cell == cells.end()) continue;
            const float scale = cell->second->GetTransform().GetLocalScale().x;
            if (pages) {
                const Vector2 way = wanted.Position() + wanted.Size() * 0.5f - window.Position() - window.Size() * 0.5f;
                const float distance = std::abs(view->isHorizontal ? way.x : way.y);
                // Full size in the middle of the view, half at a distance of `scaleRange`, and
                // never below `pageScale`.
                EXPECT_NEAR(scale, std::max(pages->pageScale, 1 / (distance / pages->scaleRange + 1)), 0.001f) << index;
            }
            // Cells shrink towards their own middle: at a scale of 0.8, one that is 50 wide leaves
            // 50 * 0.2 / 2 = 5 free on each side.
            const Vector2 margin = wanted.Size() * (1 - scale) * 0.5f;
            const auto corners = static_cast<const RectTransform&>(cell->second->GetTransform()).GetWorldCorners();
            EXPECT_NEAR(corners[0].x - corner.x, wanted.x + margin.x, 0.1f) << index;
            EXPECT_NEAR(corners[0].y - corner.y, wanted.y + margin.y, 0.1f) << index;
            EXPECT_NEAR(corners[2].x - corner.x, wanted.Right() - margin.x, 0.1f) << index;
            EXPECT_NEAR(corners[2].y - corner.y, wanted.Top() - margin.y, 0.1f) << index;
        }
        // Allows one spare line at each end. Without this limit, a list that creates a cell for
        // every entry would pass.
        EXPECT_LE(static_cast<int>(cells.size()), seen + 2 * inLine) << "of " << count;
    }

    std::minstd_rand random{7};
    Ref<PageView> pages;    // the list, if it shrinks its cells away from the middle
};

TEST_F(CoverTest, AGridHasNoGapInSight) {
    for (const bool isVertical : {false, true})
        for (const auto fill : {GridView::FillDirectionEnum::Forward, GridView::FillDirectionEnum::Reverse}) {
            GridView& grid = AddList<GridView>(isVertical);
            grid.scrollDirection =
                isVertical ? GridView::ScrollDirectionEnum::Vertical : GridView::ScrollDirectionEnum::Horizontal;
            grid.fillDirection = fill;
            grid.cellSize = {31, 47};
            grid.spacing = {9, 14};
            grid.arrangeCount = 3;
            const auto place = [&](int index) {
                int line = index / 3, column = index % 3;
                if (fill == GridView::FillDirectionEnum::Reverse) column = 2 - column;
                if (!isVertical) return Rectangle{line * 40.0f, column * 61.0f, 31, 47};
                return Rectangle{column * 40.0f, view->content->GetSize().y - line * 61.0f - 47, 31, 47};
            };
            Try([&] { grid.Reload(); }, place, 3);
            DestroyNow(&grid);
            DestroyNow(&view->content->owner);
            spare.clear();
        }
}

TEST_F(CoverTest, ARowOfAnySizesHasNoGapInSight) {
    for (const bool isVertical : {false, true}) {
        LinearView& row = AddList<LinearView>(isVertical);
        row.scrollDirection =
            isVertical ? LinearView::ScrollDirectionEnum::Vertical : LinearView::ScrollDirectionEnum::Horizontal;
        row.spacing = 6;
        // Uneven lengths from 10 to 99 that can be repeated: 10, 47, 84, 31 for the first four.
        const auto length = [](int index) { return 10.0f + index * 37 % 90; };
        row.GetCellSizeDel = [&](int index) { return isVertical ? Vector2(10, length(index)) : Vector2(length(index), 10); };
        const auto place = [&](int index) {
            float begin = 0;
            for (int i = 0; i < index; ++i) begin += length(i) + 6;
            // A vertical row begins at the bottom of the content, unlike the grid above.
            return isVertical ? Rectangle{0, begin, 10, length(index)} : Rectangle{begin, 0, length(index), 10};
        };
        Try([&] { row.Reload(); }, place, 1);
        DestroyNow(&row);
        DestroyNow(&view->content->owner);
        spare.clear();
    }
}

TEST_F(CoverTest, PagesHaveNoGapInSightAndTheRightScale) {
    for (const bool isVertical : {false, true}) {
        // Setting `pages` also turns on the check of the scale in `Judge`.
        pages = &AddList<PageView>(isVertical);
        pages->pageDirection = isVertical ? PageView::PageDirectionEnum::Vertical : PageView::PageDirectionEnum::Horizontal;
        pages->pageSize = {50, 40};
        pages->spacing = 20;
        const auto place = [&](int index) {
            // The margin puts the first page in the middle of the view, so it depends on the
            // current size. With a view 200 wide it is 75, and page 2 begins at 75 + 2 * 70 = 215.
            const Vector2 margin = (view->GetViewRect().GetSize() - Vector2(50, 40)) * 0.5f;
            return isVertical ? Rectangle{0, margin.y + index * 60.0f, 50, 40} : Rectangle{margin.x + index * 70.0f, 0, 50, 40};
        };
        Try([&] { pages->Reload(); }, place, 1);
        DestroyNow(pages);
        DestroyNow(&view->content->owner);
        spare.clear();
    }
}

/// Rows of two kinds.
class Rows final : public Object, public ListDataSource {
public:
    int GetNumberOfCells(ListScroller*) override { return *count; }
    float GetCellViewSize(ListScroller*, int index) override { return LengthOf(index); }
    // Entries alternate between the two templates. A reused cell must be of the kind asked for,
    // which its identifier shows, and it gets a new name because `Judge` goes by that.
    ListCellView* GetCellView(ListScroller* scroller, int index, int) override {
        ListCellView* const cell = scroller->GetCellView(templates[index % 2].Get());
        EXPECT_EQ(cell->identifier, index % 2 == 0 ? "even" : "odd");
        cell->owner.name = std::to_string(index);
        return cell;
    }
    static float LengthOf(int index) { return 10.0f + index * 37 % 90; }

    // Points to the count of the fixture, so a reload sees the number that `Try` has just rolled.
    int* count = nullptr;
    Ref<ListCellView> templates[2];
};

TEST_F(CoverTest, TheScrollerHasNoGapInSight) {
    const Ref<Rows> rows = MakeAsset<Rows>();
    rows->count = &count;
    for (int i = 0; i < 2; ++i) {
        SceneObject& pattern = Add(i == 0 ? "even" : "odd", {0, 0, 10, 10});
        pattern.SetActive(false);
        rows->templates[i] = pattern.AddComponent<ListCellView>();
        rows->templates[i]->identifier = pattern.name;
    }
    for (const bool isVertical : {false, true}) {
        // The view is set up by hand here, without `AddList`; `Judge` relies on `isHorizontal`.
        view->isHorizontal = !isVertical;
        view->isVertical = isVertical;
        ListScroller& scroller = *view->owner.AddComponent<ListScroller>();
        scroller.spacing = 6;
        scroller.SetDataSource({rows.Get(), *rows});
        RunFrame();
        const auto place = [&](int index) {
            float begin = 0;
            for (int i = 0; i < index; ++i) begin += Rows::LengthOf(i) + 6;
            const Vector2 size = view->content->GetSize();
            const float length = Rows::LengthOf(index);
            // Cells fill the view across the scrolling direction, and vertical ones are stacked
            // from the top down.
            return isVertical ? Rectangle{0, size.y - begin - length, size.x, length} : Rectangle{begin, 0, length, size.y};
        };
        const int across = isVertical ? 0 : 1;
        // `Judge` measures from the content itself and could miss that all of it is shifted
        // sideways, so its edge is compared with that of the view here.
        EXPECT_NEAR(view->content->GetWorldCorners()[0][across], view->GetViewRect().GetWorldCorners()[0][across], 0.1f);
        Try([&] { scroller.Reload(); }, place, 1);
        DestroyNow(&scroller);
        DestroyNow(&view->content->owner);
    }
}

}    // namespace
}    // namespace client
