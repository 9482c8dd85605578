/*
 * Lays out equally sized pages along one axis and scales them by their distance from the middle of
 * the view. `Hidden` turns the normalized scroll position into a distance, and `Pitch` is the step
 * from one page to the next. Because `Margin` pads both ends, page i is in the middle exactly when
 * that distance is i * `Pitch()`. The active page, the layout and the snapping all rely on this
 * relation, so they must change together.
 */
#include "ui/lists/PageView.h"

#include "core/util/RectExtensions.h"
#include "engine/object/Describe.h"

namespace client {

void PageView::Describe() {
    DescribeEnum<PageDirectionEnum>("PageView.PageDirectionEnum",
                                    {{"Horizontal", PageDirectionEnum::Horizontal}, {"Vertical", PageDirectionEnum::Vertical}});
    Description<PageView>("PageView")
        .Base<ListView>()
        .Stored("pageDirection", &PageView::pageDirection)
        .Stored("pageSize", &PageView::pageSize)
        .Stored("spacing", &PageView::spacing)
        .Stored("pageScale", &PageView::pageScale)
        .Stored("scaleRange", &PageView::scaleRange)
        .Stored("snapping", &PageView::snapping)
        .Stored("snapSpeed", &PageView::snapSpeed)
        .Property("ActiveCellsMiddleIndex", &PageView::GetActiveCellsMiddleIndex);
}

int PageView::GetActiveCellsMiddleIndex() {
    if (!HasContent()) return 0;
    // Rounds to the nearest page: with a pitch of 120, a hidden distance of 59 gives page 0, and
    // 60 gives page 1.
    return TruncateToInt(std::floor(Hidden(scrollBox->GetNormalizedPosition()) / Pitch() + 0.5f));
}

Vector2 PageView::CalculateContentSize(int cellCount) {
    Vector2 size = pageSize;
    const auto count = static_cast<float>(cellCount);
    // Three pages of 100 with spacing 20 in a view of 300 need 300 + 40 + 200 = 540. That is 240
    // more than the view, or two pitches, so the last page can reach the middle. The limit of 0
    // avoids negative spacing in an empty list.
    size[Axis()] = pageSize[Axis()] * count + spacing * std::max(count - 1, 0.0f) + 2 * Margin();
    return size;
}

ListView::Range PageView::CalculateCurrentActiveCellRange(Vector2 scrollPosition) {
    const float from = Hidden(scrollPosition) - Margin(), to = from + GetViewSize()[Axis()];
    // Half the spacing is added so that a page is dropped only once it is well out of view. With
    // size 100 and spacing 20, page 0 stays until `from` reaches 110.
    return {TruncateToInt(std::floor((from + 0.5f * spacing) / Pitch())), TruncateToInt(std::ceil(to / Pitch()))};
}

void PageView::LayoutCell(RectTransform& cell, int index) {
    Vector2 middle = pageSize * 0.5f + GetCellPositionAtIndex(index);
    middle[Axis()] += Margin();
    cell.SetAnchors({0, 0}, {0, 0});
    cell.SetSizeDelta(pageSize);
    // `UpdateCell` scales around the pivot, so a central one keeps the page's middle in place.
    cell.SetPivot(Vector2(0.5f));
    cell.SetAnchoredPosition(middle);
}

Vector2 PageView::GetCellPositionAtIndex(int index) {
    Vector2 position(0.0f);
    position[Axis()] = Pitch() * static_cast<float>(index);
    return position;
}

void PageView::UpdateCell(RectTransform& cell, int) {
    if (!(scaleRange > 0)) return;
    const auto middle = Axis() == 0 ? &RectExtensions::GetWorldCenterX : &RectExtensions::GetWorldCenterY;
    const float way = std::abs(middle(cell) - middle(scrollBox->GetViewRect()));
    // In the middle this gives 1. At a distance equal to `scaleRange` it gives 0.5, which the
    // default `pageScale` raises to 0.7.
    cell.SetLocalScale(Vector3(std::max(pageScale, 1 / (way / scaleRange + 1))));
}

void PageView::UpdateSnapping() {
    if (!snapping) return;
    const float page = std::nearbyint(Hidden(scrollBox->GetNormalizedPosition()) / Pitch());
    // The offset counts from the middle of the room: with a room of 240 and a pitch of 120, pages
    // 0, 1 and 2 rest at 120, 0 and -120.
    EaseContent(Axis(), GetRoom()[Axis()] * 0.5f - page * Pitch(), snapSpeed);
}

}    // namespace client
