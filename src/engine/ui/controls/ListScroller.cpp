/*
 * Shows a long list with cells for just the entries in view. `Reload` only marks the list as old;
 * the next late frame, or a jump before it, asks the data source for the count and the sizes and
 * stores where each entry ends. A late frame then compares these ends with the scroll position,
 * which is read from the place of the view's content. Cells that leave the view wait in `spare`
 * until `GetCellView`, which the data source calls, hands them out again. Callbacks may reload,
 * jump or destroy the view, so it is checked again after them.
 */
#include "engine/ui/controls/ListScroller.h"

#include <algorithm>
#include <functional>

#include "engine/base/ListPool.h"
#include "engine/base/MainThread.h"
#include "engine/object/Describe.h"
#include "engine/object/FrameOrder.h"
#include "engine/object/SceneObject.h"
#include "engine/tween/TweenManager.h"
#include "engine/ui/graphics/Mask.h"
#include "engine/ui/graphics/RectMask2D.h"
#include "engine/ui/layout/Layout.h"

namespace engine {
namespace {

constexpr int mostCells = 1'000'000;

/// Limits a length from a script. Below one unit it becomes 0, or any number of cells would be in view.
float CheckLength(float length) { return length >= 1 ? std::min(length, 1e6f) : 0; }

/// Stretches a rectangle across its parent, and gives it a length from the parent's beginning.
void SpanAcross(RectTransform& rect, bool isHorizontal, float length) {
    rect.SetAnchors(isHorizontal ? Vector2(0, 0) : Vector2(0, 1), isHorizontal ? Vector2(0, 1) : Vector2(1, 1));
    // With the pivot on the beginning, the anchored position is the distance from the parent's
    // beginning, and a new length moves only the far end.
    rect.SetPivot(isHorizontal ? Vector2(0, 0.5f) : Vector2(0.5f, 1));
    rect.SetSizeDelta(isHorizontal ? Vector2(length, 0) : Vector2(0, length));
}

/// Swings past the end and comes to rest.
float Spring(float time, float duration, float, float) {
    const float part = time / duration;
    // At the end the factor 1 - part is 0, so the result is exactly 1. After a quarter of the time
    // the cosine is -1 and the result 1 + 0.75 * 0.287 = 1.21, which is 21% too far; halfway it is
    // 0.96.
    return 1 - (1 - part) * std::exp(-5 * part) * std::cos(4 * pi * part);
}

void SetEase(Tween& tween, ListScroller::TweenType type) {
    // The families in the order of the types, with three members each.
    constexpr Ease families[] = {Ease::InQuad, Ease::InCubic, Ease::InQuart,  Ease::InQuint, Ease::InSine,
                                 Ease::InExpo, Ease::InCirc,  Ease::InBounce, Ease::InBack,  Ease::InElastic};
    // Counts from `InQuadratic`. The number 5, for example, gives the family 5 / 3 = 1, `InCubic`,
    // and the member 5 % 3 = 2 places after it in `Ease`. Both enumerations must keep this order.
    const int number = static_cast<int>(type) - static_cast<int>(ListScroller::TweenType::InQuadratic);
    if (number >= 0)
        tween.SetEase(static_cast<Ease>(static_cast<int>(families[number / 3]) + number % 3));
    else if (type == ListScroller::TweenType::Spring)
        tween.SetEase(&Spring);
    else
        tween.SetEase(Ease::Linear);
}

/// Calls the listener of an event. Only the data source may stop the list by an error.
template <class Listener, class... Args>
void Tell(const Listener& listener, const Args&... args) {
    const auto call = [&] { listener(args...); };
    Guarded("Event of a list", std::ref(call));    // a reference, so that nothing is allocated
}

}    // namespace

void ListScroller::Describe() {
    using enum TweenType;
    DescribeEnum<TweenType>("ListScroller.TweenType", {{"Immediate", Immediate},
                                                       {"Linear", Linear},
                                                       {"Spring", Spring},
                                                       {"InQuadratic", InQuadratic},
                                                       {"OutQuadratic", OutQuadratic},
                                                       {"InOutQuadratic", InOutQuadratic},
                                                       {"InCubic", InCubic},
                                                       {"OutCubic", OutCubic},
                                                       {"InOutCubic", InOutCubic},
                                                       {"InQuartic", InQuartic},
                                                       {"OutQuartic", OutQuartic},
                                                       {"InOutQuartic", InOutQuartic},
                                                       {"InQuintic", InQuintic},
                                                       {"OutQuintic", OutQuintic},
                                                       {"InOutQuintic", InOutQuintic},
                                                       {"InSine", InSine},
                                                       {"OutSine", OutSine},
                                                       {"InOutSine", InOutSine},
                                                       {"InExponential", InExponential},
                                                       {"OutExponential", OutExponential},
                                                       {"InOutExponential", InOutExponential},
                                                       {"InCircular", InCircular},
                                                       {"OutCircular", OutCircular},
                                                       {"InOutCircular", InOutCircular},
                                                       {"InBounce", InBounce},
                                                       {"OutBounce", OutBounce},
                                                       {"InOutBounce", InOutBounce},
                                                       {"InBack", InBack},
                                                       {"OutBack", OutBack},
                                                       {"InOutBack", InOutBack},
                                                       {"InElastic", InElastic},
                                                       {"OutElastic", OutElastic},
                                                       {"InOutElastic", InOutElastic}});
    lua::DescribeCallback<VisibilityChanged>("Lists.VisibilityChanged");
    lua::DescribeCallback<WillRecycle>("Lists.WillRecycle");
    lua::DescribeCallback<Scrolled>("Lists.Scrolled");
    lua::DescribeCallback<Snapped>("Lists.Snapped");
    lua::DescribeCallback<ScrollingChanged>("Lists.ScrollingChanged");
    lua::DescribeCallback<TweeningChanged>("Lists.TweeningChanged");
    lua::DescribeCallback<ScrollingEnded>("Lists.ScrollingEnded");
    lua::DescribeCallback<JumpedToCenter>("Lists.JumpedToCenter");
    Description<ListScroller>("ListScroller")
        .Base<UIBehaviour>()
        .FrameOrder(frameOrder::list)
        .Needs<ScrollView>()
        .Field("spacing", &ListScroller::spacing)
        .Variable("visibilityChanged", &ListScroller::visibilityChanged)
        .Variable("willRecycle", &ListScroller::willRecycle)
        .Variable("scrolled", &ListScroller::scrolled)
        .Variable("scrollingChanged", &ListScroller::scrollingChanged)
        .Variable("tweeningChanged", &ListScroller::tweeningChanged)
        .Variable("scrollingEnded", &ListScroller::scrollingEnded)
        .Method("Reload", &ListScroller::Reload)
        .Method("RefreshActiveCellViews", &ListScroller::RefreshActiveCellViews)
        .Method(
            "JumpToDataIndex",
            [](ListScroller& self, int dataIndex, float scrollerOffset, float cellOffset, bool usesSpacing, TweenType tween,
               float seconds, const Callback<void()>& complete) {
                self.JumpToDataIndex(dataIndex, {scrollerOffset, cellOffset, usesSpacing, tween, seconds, complete});
            },
            0.0f, 0.0f, true, TweenType::Immediate, 0.0f, Callback<void()>())
        .Method("GetCellView", &ListScroller::GetCellView)
        .Method("GetCellViewAtDataIndex", &ListScroller::GetCellViewAtDataIndex)
        .Property("numberOfCells", &ListScroller::GetNumberOfCells)
        .Property("startIndex", &ListScroller::GetStartIndex)
        .Property("endIndex", &ListScroller::GetEndIndex)
        .Property("scrollPosition", &ListScroller::GetScrollPosition, &ListScroller::SetScrollPosition)
        .Property("scrollSize", &ListScroller::GetScrollSize);
}

int ListScroller::CheckCount(int count) {
    if (count > mostCells) Log::Error("A list has at most {0} entries, not {1}", mostCells, count);
    return std::clamp(count, 0, mostCells);
}

void ListScroller::SetDataSource(const Ref<ListDataSource>& source) {
    dataSource = source;
    Reload();
}

// Several calls before the next measurement cost only one, and a callback may call this while the
// list is being measured. It also restarts a list that an error has stopped.
void ListScroller::Reload() {
    isOld = true;
    isBroken = false;
}

void ListScroller::RefreshActiveCellViews() {
    const auto active = ListPool<Ref<ListCellView>>::CopyOf(cells);
    for (const Ref<ListCellView>& cell : active)
        if (cell) cell->RefreshCellView();
}

// A view that scrolls both ways counts as vertical.
bool ListScroller::IsHorizontal() { return FindView() && view->isHorizontal && !view->isVertical; }

bool ListScroller::FindView() {
    if (!view) view = owner.GetComponent<ScrollView>();
    return static_cast<bool>(view);
}

bool ListScroller::Prepare() {
    if (!FindView()) return false;
    if (!view->content) {
        RectTransform& rect = view->GetViewRect();
        if (!rect.owner.GetComponent<Mask>()) rect.owner.GetOrAddComponent<RectMask2D>();
        view->content = SceneObject::Create("Content", &rect.owner).AddComponent<RectTransform>();
        view->content->SetAnchoredPosition({0, 0});
    }
    // A callback from `Measure` or `ShowCells` can get here through `JumpToDataIndex`. Measuring
    // then would clear `ends` and `cells` under the running loop, so it has to wait.
    if (isOld && !isCalling) Measure();
    return view && view->content;
}

void ListScroller::Measure() {
    const Calling calling(isCalling);
    LayoutRebuilder::RebuildMarked();    // a view that has just been opened may have no size yet
    // The first entry in view is the anchor. Its beginning is noted before the ends are cleared,
    // and the position later shifts by as much as this beginning has moved.
    const int anchor = start;
    const double oldBegin = GetBegin(anchor);
    // If the content was pulled past its end, the position is not cut back to the end below.
    const bool wasInside = GetScrollPosition() <= GetScrollSize();
    // Cleared before the callbacks, so that a `Reload` from one of them leads to another
    // measurement.
    isOld = false;
    start = end = 0;
    Recycle(std::exchange(cells, {}));
    ends.clear();
    const int count = dataSource ? CheckCount(dataSource->GetNumberOfCells(this)) : 0;
    // A copy, so that a later change of `spacing` doesn't contradict the stored ends before the
    // next `Reload`.
    gap = CheckLength(spacing);
    ends.reserve(count);
    for (int i = 0; i < count && dataSource; ++i) {
        const float size = CheckLength(dataSource->GetCellViewSize(this, i));
        ends.push_back(GetBegin(i) + size);
    }
    if (!view || !view->content) return;    // a callback has destroyed it
    if (!IsHorizontal()) view->isHorizontal = false;
    const float length = ends.empty() ? 0 : static_cast<float>(ends.back());
    SpanAcross(*view->content, IsHorizontal(), length);
    // A drag or a glide continues undisturbed.
    const auto grown = static_cast<float>(anchor < GetNumberOfCells() ? GetBegin(anchor) - oldBegin : 0);
    // If entry 10 began at 500 and the position was 530, and the entries before it have grown by
    // 120 in total, the position becomes 650 and the same part stays in view.
    const float position = GetScrollPosition() + grown;
    MoveTo(wasInside ? std::min(position, GetScrollSize()) : position);
}

void ListScroller::ShowCells() {
    const double from = GetScrollPosition(), to = from + GetViewLength();
    const int first = static_cast<int>(std::upper_bound(ends.begin(), ends.end(), from) - ends.begin());
    // The last entry in view is the first whose successor begins at `to` or later. With entries of
    // 100, a gap of 10 and a view from 150 to 350, the ends are 100, 210, 320 and 430: `first` is
    // 1, the search for 340 finds 430, and `last` becomes 4.
    const auto lastInView = std::lower_bound(ends.begin() + first, ends.end(), to - gap);
    const int last = lastInView == ends.end() ? GetNumberOfCells() : static_cast<int>(lastInView - ends.begin()) + 1;
    if (first == start && last == end) return;

    const Calling calling(isCalling);
    const auto old = ListPool<Ref<ListCellView>>::CopyOf(cells);
    // When the view goes from entries 3 to 6 to entries 5 to 8, old[2] and old[3] move to the
    // front, 3 and 4 are recycled, and 7 and 8 are shown.
    const int oldStart = std::exchange(start, first), oldEnd = std::exchange(end, last);
    cells.assign(last - first, nullptr);
    for (int index = std::max(first, oldStart); index < std::min(last, oldEnd); ++index)
        cells[index - first] = old[index - oldStart];
    auto gone = ListPool<Ref<ListCellView>>::Get();
    for (int index = oldStart; index < oldEnd; ++index)
        if (index < first || index >= last) gone.push_back(old[index - oldStart]);
    // Comes before the new entries are shown, so that they can reuse these cells while they are
    // still active.
    Recycle(gone);
    for (int index = first; index < last; ++index)
        if ((index < oldStart || index >= oldEnd) && !ShowCell(index)) break;
}

// Returns false only when the loop has to stop because the source or the content is gone. An entry
// that gets no cell keeps its null in `cells`, and the loop goes on.
bool ListScroller::ShowCell(int index) {
    const double begin = GetBegin(index);
    const auto size = static_cast<float>(ends[index] - begin);
    if (size == 0) return true;
    if (!dataSource) return false;
    ListCellView* const cell = dataSource->GetCellView(this, index, index);
    if (!view || !view->content) return false;    // a callback has destroyed it
    // A cell can't stand in two places: if the source returns one that is already shown, this
    // entry stays empty.
    if (!cell || std::find(cells.begin(), cells.end(), cell) != cells.end()) return true;
    // If the cell stayed in `taken`, the next `GetCellView` would put it among the spare ones
    // although it is in view.
    if (taken == cell) taken = nullptr;
    cells[index - start] = cell;
    cell->cellIndex = cell->dataIndex = index;
    cell->owner.SetParent(&view->content->owner, false);
    RectTransform& rect = *cell->owner.GetOrAddComponent<RectTransform>();
    SpanAcross(rect, IsHorizontal(), size);
    const auto place = static_cast<float>(begin);
    rect.SetAnchoredPosition(IsHorizontal() ? Vector2(place, 0) : Vector2(0, -place));
    cell->owner.SetActive(true);
    Tell(visibilityChanged, cell);
    return true;
}

void ListScroller::Recycle(const std::vector<Ref<ListCellView>>& gone) {
    // Add all of them first: a callback that throws would leave the others in the view for good.
    spare.insert(spare.end(), gone.begin(), gone.end());
    isSpareOn = true;
    for (const Ref<ListCellView>& cell : gone) {
        // This listener still sees the old indices, while `visibilityChanged` below sees -1 and
        // can thus tell hiding from showing. A listener may destroy the cell, hence the second
        // check.
        if (cell) Tell(willRecycle, cell.Get());
        if (!cell) continue;
        cell->cellIndex = cell->dataIndex = -1;
        Tell(visibilityChanged, cell.Get());
    }
}

// Gives the data source a spare cell made from the same template, or else a new copy of it. The
// cell is remembered in `taken` until `ShowCell` places it. Asking for a second one before that
// returns the first to `spare`.
ListCellView* ListScroller::GetCellView(ListCellView* cellTemplate) {
    if (!cellTemplate) return nullptr;
    if (taken) {    // the data source has thrown, or has only measured the cell
        spare.push_back(taken);
        isSpareOn = true;
    }
    std::erase_if(spare, [](const Ref<ListCellView>& cell) { return !cell; });
    auto best = spare.end();
    for (auto cell = spare.begin(); cell != spare.end(); ++cell) {
        if ((*cell)->source != cellTemplate) continue;
        best = cell;
        // An active cell is the best choice, as it need not be switched on again; without one, the
        // last match is used.
        if ((*cell)->owner.IsActiveSelf()) break;    // it has just left the view
    }
    if (best != spare.end()) {
        ListCellView* const cell = best->Get();
        spare.erase(best);
        taken = cell;
        return cell;
    }
    SceneObject& copy = Clone(cellTemplate->owner, view && view->content ? &view->content->owner : &owner);
    auto* const cell = copy.GetComponent<ListCellView>();
    cell->source = cellTemplate;
    taken = cell;
    return cell;
}

ListCellView* ListScroller::GetCellViewAtDataIndex(int dataIndex) const {
    return dataIndex >= start && dataIndex < end ? cells[dataIndex - start].Get() : nullptr;
}

float ListScroller::GetViewLength() { return view->GetViewRect().GetSize()[IsHorizontal() ? 0 : 1]; }

float ListScroller::GetScrollPosition() {
    if (!FindView() || !view->content) return 0;
    const Vector2 place = view->content->GetAnchoredPosition();
    // The content moves against the scrolling, to the left or upwards. The result is negative
    // while it is pulled beyond the beginning.
    return IsHorizontal() ? -place.x : place.y;
}

float ListScroller::GetScrollSize() {
    return FindView() && !ends.empty() ? std::max(static_cast<float>(ends.back()) - GetViewLength(), 0.0f) : 0;
}

void ListScroller::SetScrollPosition(float position) {
    if (!FindView() || !view->content) return;
    view->StopMovement();
    // With 0 as the first argument of `max`, a position that is not a number becomes 0.
    MoveTo(std::min(std::max(0.0f, position), GetScrollSize()));
}

void ListScroller::MoveTo(float position) { view->PlaceContent(IsHorizontal() ? Vector2(-position, 0) : Vector2(0, position)); }

void ListScroller::JumpToDataIndex(int dataIndex, const Jump& jump) {
    StopTween();
    earlyJump.reset();
    if (!dataSource) earlyJump.emplace(dataIndex, jump);
    if (!dataSource || !Prepare()) return;
    double target = 0;
    if (!ends.empty()) {
        const int index = std::clamp(dataIndex, 0, GetNumberOfCells() - 1);
        const double begin = GetBegin(index);
        // The offsets are fractions of the cell and of the view. With 0.5 for both, a cell of 100
        // that begins at 1000 in a view of 400 gives 1000 + 50 - 200 = 850, which centres it.
        target = begin + jump.cellOffset * (ends[index] - begin) - jump.scrollerOffset * GetViewLength();
        if (jump.usesSpacing && index > 0) target -= gap;
    }
    if (jump.tween == TweenType::Immediate || !(jump.seconds > 0)) {
        SetScrollPosition(static_cast<float>(target));
        Tell(jump.complete);
        return;
    }
    // The target may lie outside the list. `SetScrollPosition` limits each step, so the content
    // then waits at the edge, and a spring can't swing past it.
    tween = &TweenManager::FromTo<float>(GetScrollPosition(), static_cast<float>(target), jump.seconds,
                                         [self = Ref<ListScroller>(this)](float position) {
                                             if (self) self->SetScrollPosition(position);
                                         });
    SetEase(*tween, jump.tween);
    tween->SetUnscaled();    // like drags and glides
    tween->OnComplete([self = Ref<ListScroller>(this), complete = jump.complete] {
        if (!self) return;
        // Comes before `complete`, which may start another jump, whose tween would be stopped here
        // otherwise.
        self->StopTween();
        complete();
    });
    Tell(tweeningChanged, this, true);
}

void ListScroller::StopTween() {
    const Ref<Tween> old = std::exchange(tween, nullptr);
    if (!old) return;
    old->Kill();
    Tell(tweeningChanged, this, false);
}

void ListScroller::OnBeginDrag(PointerEventData&) { StopTween(); }

// Finishing the tween runs the function given to `OnComplete`, which clears `tween` through
// `StopTween`; the extra reference holds the object meanwhile.
void ListScroller::OnDisabled() {
    // A list that is hidden during a jump would rest between two entries, and `complete` would never be called.
    if (tween && !owner.IsDestroying())
        Ref<Tween>(tween)->Kill(true);
    else
        StopTween();
}

void ListScroller::OnLateFrame() {
    if (isBroken) return;
    try {
        if (!Prepare()) return;
        if (dataSource && earlyJump) {
            // Taken out first, because `JumpToDataIndex` clears `earlyJump`. The jump comes before
            // `ShowCells`, so that an immediate one makes no cells for the place it leaves.
            const auto [dataIndex, jump] = *std::exchange(earlyJump, std::nullopt);
            JumpToDataIndex(dataIndex, jump);
            if (!Prepare()) return;    // the callback may have changed anything
        }
        ShowCells();
        // Only cells that were not reused in this frame are deactivated, which is cheaper for the canvas.
        if (std::exchange(isSpareOn, false))
            for (std::size_t i = 0; i < spare.size(); ++i)
                if (spare[i]) spare[i]->owner.SetActive(false);
        TellMovement();
    } catch (const std::exception&) {
        isBroken = true;    // also if the callback has called `Reload`, or it would throw again in each frame
        throw;
    }
}

// Compares the position with that of the last call, so it doesn't matter what has moved the
// content. If it goes from 0 to 120 and stays there, the first frame reports the change and the
// movement, the next one the change and the end. An empty list ends with the entries 0 and -1.
void ListScroller::TellMovement() {
    const float position = GetScrollPosition();
    const bool isMoving = std::exchange(lastPosition, position) != position;
    const bool wasMoving = std::exchange(isScrolling, isMoving);
    if (isMoving != wasMoving) Tell(scrollingChanged, this, isMoving);
    if (isMoving)
        Tell(scrolled, this, view->GetNormalizedPosition(), position);
    else if (wasMoving)
        Tell(scrollingEnded, this, start, end - 1);
}

}    // namespace engine
