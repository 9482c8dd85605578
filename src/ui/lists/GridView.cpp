/*
 * Does the arithmetic of a scrolling grid: how large the content is, which cells are in view,
 * where each one goes, and where scrolling comes to rest. Cells fill a line across the scroll axis
 * first, then the next line along it. The methods share `Axis`, `CountInLine` and `Pitch`, so a
 * change to one of these affects them all.
 */
#include "ui/lists/GridView.h"

#include "engine/object/Describe.h"

namespace client {

void GridView::Describe() {
    DescribeEnum<ScrollDirectionEnum>("GridView.ScrollDirectionEnum", {{"Horizontal", ScrollDirectionEnum::Horizontal},
                                                                       {"Vertical", ScrollDirectionEnum::Vertical}});
    DescribeEnum<FillDirectionEnum>("GridView.FillDirectionEnum",
                                    {{"Forward", FillDirectionEnum::Forward}, {"Reverse", FillDirectionEnum::Reverse}});
    Description<GridView>("GridView")
        .Base<ListView>()
        .Stored("scrollDirection", &GridView::scrollDirection)
        .Stored("fillDirection", &GridView::fillDirection)
        .Stored("spacing", &GridView::spacing)
        .Stored("cellSize", &GridView::cellSize)
        .Stored("arrangeCount", &GridView::arrangeCount)
        .Stored("snapping", &GridView::snapping)
        .Stored("snapSpeed", &GridView::snapSpeed);
}

Vector2 GridView::CalculateContentSize(int cellCount) {
    const int axis = Axis(), inLine = CountInLine();
    Vector2 counts(0.0f);
    // A line that is partly filled takes full space: 10 cells with 3 in a line need 4 lines.
    counts[axis] = std::ceil(static_cast<float>(cellCount) / static_cast<float>(inLine));
    counts[1 - axis] = static_cast<float>(inLine);
    return cellSize * counts + spacing * (counts - 1.0f);
}

ListView::Range GridView::CalculateCurrentActiveCellRange(Vector2 scrollPosition) {
    const int axis = Axis();
    const double pitch = Pitch()[axis], hidden = scrollPosition[axis] * GetRoom()[axis];
    // Horizontal lists begin at the left, vertical ones at the top.
    const double from = axis == 0 ? hidden : GetRoom()[axis] - hidden, to = from + GetViewSize()[axis];
    return {TruncateToInt(CountInLine() * std::floor((from + spacing[axis]) / pitch)),
            TruncateToInt(CountInLine() * std::ceil(to / pitch))};
}

void GridView::LayoutCell(RectTransform& cell, int index) {
    const int axis = Axis(), inLine = CountInLine(), place = index % inLine;
    Vector2 step(0.0f);
    step[axis] = static_cast<float>(index / inLine);
    step[1 - axis] = static_cast<float>(fillDirection == FillDirectionEnum::Forward ? place : inLine - 1 - place);
    Vector2 position = Pitch() * step;
    // Cells are anchored at the lower left, so vertical lists count down from the top of the
    // content.
    if (axis == 1) position.y = GetContentSize().y - position.y;
    cell.SetAnchors({0, 0}, {0, 0});
    cell.SetPivot({0, axis == 0 ? 0.0f : 1.0f});
    cell.SetSizeDelta(cellSize);
    cell.SetAnchoredPosition(position);
}

// Measured from the start of the content, without the flip for vertical lists and without
// `fillDirection`, unlike `LayoutCell`.
Vector2 GridView::GetCellPositionAtIndex(int index) {
    Vector2 step(0.0f);
    step[Axis()] = static_cast<float>(index / CountInLine());
    step[1 - Axis()] = static_cast<float>(index % CountInLine());
    return Pitch() * step;
}

void GridView::UpdateSnapping() {
    if (!snapping) return;
    const int axis = Axis();
    const float room = GetRoom()[axis], pitch = Pitch()[axis];
    const float hidden = scrollBox->GetNormalizedPosition()[axis] * room;
    const float line = std::floor((spacing[axis] + hidden + 0.5f * cellSize[axis]) / pitch);
    // The target stays between 0 and `room`, and is passed on relative to the middle of the room.
    EaseContent(axis, room * 0.5f - std::max(std::min(pitch * line, room), 0.0f), snapSpeed);
}

}    // namespace client
