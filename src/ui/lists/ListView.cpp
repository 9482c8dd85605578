/*
 * Keeps cell objects just for the part of a list that is in view. `Reload` and `JumpToIndex` only
 * leave notes; `OnFrame` and `OnLateFrame` act on them through `Step`, which measures the content,
 * moves it and then brings the cells up to date. Derived classes turn a scroll position into a
 * range of indices, and `activeCells` follows that range: cells that leave it go to
 * `RecycleCellDel`, and new indices are requested from `GetCellDel`.
 */
#include "ui/lists/ListView.h"

#include "core/FrameOrder.h"
#include "engine/base/Clock.h"
#include "engine/base/ListPool.h"
#include "engine/base/MainThread.h"
#include "engine/object/Describe.h"
#include "engine/ui/controls/ListScroller.h"
#include "engine/ui/layout/Layout.h"

namespace client {
namespace {

// Cells of size 0 without spacing would all be in sight at once; this limit keeps a list of 50000
// from requesting 50000 objects in one go.
constexpr int mostCellsInSight = 1000;

RectTransform& RectOf(SceneObject& cell) { return *cell.GetOrAddComponent<RectTransform>(); }

}    // namespace

void ListView::Describe() {
    lua::DescribeCallback<GetCellDelegate>("Zolten.ListView.GetCellDelegate");
    lua::DescribeCallback<CellCountDelegate>("Zolten.ListView.CellCountDelegate");
    lua::DescribeCallback<GetCellSizeDelegate>("Zolten.ListView.GetCellSizeDelegate");
    lua::DescribeCallback<RecycleCellDelegate>("Zolten.ListView.RecycleCellDelegate");
    Description<ListView>("Zolten.ListView")
        .Base<UIBehaviour>()
        .FrameOrder(frameOrder::list)
        .Variable("GetCellSizeDel", &ListView::GetCellSizeDel)
        .Method("Reload", &ListView::Reload, Callback<void()>())
        .Method("JumpToIndex", &ListView::JumpToIndex)
        .Property("IsJumping", &ListView::IsJumping)
        .Method("OnBeginDrag", &ListView::OnBeginDrag)
        .Method("OnEndDrag", &ListView::OnEndDrag);
}

// A second call before the next step replaces the callback of the first, even with an empty one.
void ListView::Reload(const Callback<void()>& callback) {
    refreshCallback = callback;
    refreshSize = refreshData = isLoaded = true;
    isBroken = false;
}

// The index is not checked here, as the count may be out of date until the next step;
// `UpdateJumping` clamps it.
void ListView::JumpToIndex(int index, float offset, float speed) {
    jumpIndex = index;
    jumpOffset = std::isfinite(offset) ? offset : 0;
    jumpSpeed = speed;
}

std::vector<SceneObject*> ListView::GetActiveCells() {
    // Cells are appended as they come into view, so scrolling back leaves lower indices at the
    // end.
    std::sort(activeCells.begin(), activeCells.end(), [](const CellData& a, const CellData& b) { return a.Index < b.Index; });
    std::vector<SceneObject*> cells;
    for (const CellData& data : activeCells)
        if (data.Cell) cells.push_back(data.Cell.Get());
    return cells;
}

ScrollView* ListView::GetScrollBox() {
    if (!scrollBox) scrollBox = owner.GetComponent<ScrollView>();
    return scrollBox.Get();
}

void ListView::OnBeginDrag(PointerEventData&) { draging = true; }
void ListView::OnEndDrag(PointerEventData&) { draging = false; }

template <class Work>
void ListView::Step(Work work) {
    if (isBroken || !HasContent()) return;
    try {
        // The order matters: a jump divides by the measured room, and the cells come last so that
        // they match the place to which the content has just moved.
        DoRefreshSize();
        work();
        DoRefresh();
    } catch (const std::exception&) {
        isBroken = true;    // also if the callback has called `Reload`, or it would throw again in each frame
        throw;
    }
}

void ListView::OnFrame() {
    Step([this] {
        if (jumpIndex >= 0) {
            // A gliding jump in a list that is still empty waits here for cells, and snapping
            // stays off until it is over.
            if (CellCount > 0) UpdateJumping();
        } else if (!draging) {
            UpdateSnapping();
        }
    });
}

void ListView::OnLateFrame() {
    Step([this] {
        // Catches immediate jumps requested since `OnFrame`. A glide is left out, as it would take
        // two steps in a frame.
        if (jumpIndex >= 0 && !(jumpSpeed > 0)) UpdateJumping();
    });
}

void ListView::DoRefreshSize() {
    if (isLoaded && GetViewSize() != viewSize) refreshSize = refreshData = true;
    // The flag is cleared before the callbacks run, so a `Reload` made by one of them is measured
    // in the next step.
    if (!std::exchange(refreshSize, false)) return;
    LayoutRebuilder::RebuildMarked();    // a view that has just been opened may have no size yet
    viewSize = GetViewSize();
    CellCount = ListScroller::CheckCount(CellCountDel());
    // At least the size of the view, so that the room to scroll is not negative: 330 of cells in a
    // view of 500 leave 0.
    const Vector2 size = glm::max(CalculateContentSize(CellCount), viewSize);
    RectTransform& content = GetContent();
    content.SetAnchors(Vector2(0.5f), Vector2(0.5f));
    content.SetPivot(Vector2(0.5f));
    content.SetSizeDelta(size);
}

void ListView::DoRefresh() {
    // The events of the scroll view are not enough: there are none if the content fits into the view, or if the canvas is scaled.
    const unsigned version = GetContent().GetVersion();
    const bool isMoved = std::exchange(contentVersion, version) != version;
    if (std::exchange(refreshData, false)) {
        RefreshData();
        if (!refreshCallback) return;
        Guarded("Reload callback", [this] { refreshCallback(); });
        refreshCallback = {};
    } else if (isMoved) {
        RefreshActive();
    }
}

ListView::Range ListView::FindRange() {
    const Range range = CalculateCurrentActiveCellRange(scrollBox->GetNormalizedPosition());
    // With 20 cells, -1 to 6 becomes 0 to 6, and 25 to 30 becomes the empty range 20 to 20.
    const int start = std::clamp(range.start, 0, CellCount);
    return {start, std::clamp(range.end, start, std::min(start + mostCellsInSight, CellCount))};
}

void ListView::AddCell(int index) {
    if (!HasContent()) return;    // a callback has destroyed it
    // The entry is added first, so that an index without a cell is not requested again with each scroll movement.
    activeCells.push_back({nullptr, index});
    SceneObject* const cell = GetCellDel(index);
    if (!cell || !HasContent()) return;
    cell->SetParent(&GetContent().owner, false);
    // Comes after `SetParent`, since anchors refer to the parent.
    LayoutCell(RectOf(*cell), index);
    activeCells.back().Cell = cell;
}

void ListView::Recycle(const std::vector<CellData>& cells) {
    // A failing callback must not keep the other cells from being handed back, so the last
    // exception is thrown after the loop.
    std::exception_ptr failure;
    for (const CellData& data : cells) {
        if (!data.Cell || !RecycleCellDel) continue;
        try {
            RecycleCellDel(data.Index, data.Cell.Get());
        } catch (const std::exception&) {
            failure = std::current_exception();
            if (data.Cell) data.Cell->SetActive(false);    // the callback has failed to take it out of view
        }
    }
    if (failure) std::rethrow_exception(failure);
}

void ListView::RefreshData() {
    const Range range = FindRange();
    auto old = ListPool<CellData>::Get();
    // The list is emptied before a callback runs, so that `GetActiveCells` does not return cells
    // that are being handed back. Recycling them all before the first `AddCell` lets the callbacks
    // reuse the objects.
    old.swap(activeCells);
    activeCellsStartIndex = activeCellsEndIndex = 0;
    Recycle(old);
    activeCellsStartIndex = range.start;
    activeCellsEndIndex = range.end;
    for (int index = range.start; index < range.end; ++index) AddCell(index);
    UpdateCells();
}

void ListView::RefreshActive() {
    const Range range = FindRange();
    if (range.start != activeCellsStartIndex || range.end != activeCellsEndIndex) ResetVisibleCells(range);
    UpdateCells();
}

// When the range goes from 2-7 to 4-9, ends excluded, cells 2 and 3 go, 7 and 8 are added, and 4
// to 6 keep their objects.
void ListView::ResetVisibleCells(Range range) {
    const Range old{activeCellsStartIndex, activeCellsEndIndex};
    activeCellsStartIndex = range.start;
    activeCellsEndIndex = range.end;
    auto gone = ListPool<CellData>::Get();
    std::erase_if(activeCells, [&](const CellData& data) {
        if (data.Index >= range.start && data.Index < range.end) return false;
        gone.push_back(data);
        return true;
    });
    for (const CellData& data : gone) {
        if (!data.Cell) continue;
        Transform& transform = data.Cell->GetTransform();
        transform.SetLocalPosition({0, 0, 0});
        transform.SetLocalRotation({1, 0, 0, 0});
        transform.SetLocalScale({1, 1, 1});
    }
    Recycle(gone);
    for (int index = range.start; index < range.end; ++index)
        if (index < old.start || index >= old.end) AddCell(index);
}

void ListView::UpdateCells() {
    for (const CellData& data : activeCells)
        if (data.Cell) UpdateCell(RectOf(*data.Cell), data.Index);
}

void ListView::UpdateJumping() {
    jumpIndex = std::clamp(jumpIndex, 0, std::max(CellCount - 1, 0));
    const Vector2 place = GetCellPositionAtIndex(jumpIndex) + jumpOffset, room = GetRoom();
    const Vector2 now = scrollBox->GetNormalizedPosition();
    Vector2 target = now;
    // An axis without room keeps its position, which also avoids a division by 0. A place of 300
    // in a room of 600 gives 0.5.
    if (room.x > 0) target.x = place.x / room.x;
    if (room.y > 0) target.y = IsBottomUp() ? place.y / room.y : 1 - place.y / room.y;
    // The scroll view would come back from beyond its ends.
    if (scrollBox->movement != ScrollMovement::Unrestricted) target = glm::clamp(target, 0.0f, 1.0f);
    if (jumpSpeed > 0) {
        const float step = Clock::FrameTime() * jumpSpeed * (target.x >= now.x ? 1.0f : -1.0f);
        // At speed 1 and 0.02 seconds a frame, the step is 0.02 of the range. Without a horizontal
        // distance the step is never the smaller one, so a vertical list arrives at once.
        if (std::abs(step) < std::abs(target.x - now.x)) return scrollBox->SetNormalizedPosition({now.x + step, now.y});
    }
    scrollBox->SetNormalizedPosition(target);
    jumpIndex = -1;
}

void ListView::EaseContent(int axis, float target, float speed) {
    Vector2 place = GetContent().GetAnchoredPosition();
    const float way = target - place[axis];
    place[axis] = std::abs(way) > speed * 0.03f ? place[axis] + way * Clamp01(Clock::FrameTime() * speed) : target;
    GetContent().SetAnchoredPosition(place);
}

}    // namespace client
