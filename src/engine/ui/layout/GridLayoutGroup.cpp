/*
 * Arranges children in cells of one size, line by line from a chosen corner.
 * `CalculateLayoutInput` tells how much room the grid asks for, and `ApplyLayout` places the
 * children in the room it got. Both derive columns and rows from `CountLines` and `CountFitting`.
 * The horizontal pass has to be finished before the vertical one, since the number of columns, and
 * with it the height, may follow from the final width.
 */
#include "engine/ui/layout/GridLayoutGroup.h"

#include <algorithm>
#include <cmath>

#include "engine/object/Describe.h"

namespace engine {

void GridLayoutGroup::Describe() {
    DescribeEnum<GridConstraint>("GridLayoutGroup.Constraint", {{"Flexible", GridConstraint::Flexible},
                                                                {"FixedColumnCount", GridConstraint::FixedColumnCount},
                                                                {"FixedRowCount", GridConstraint::FixedRowCount}});
    DescribeEnum<GridCorner>("GridLayoutGroup.Corner", {{"UpperLeft", GridCorner::UpperLeft},
                                                        {"UpperRight", GridCorner::UpperRight},
                                                        {"LowerLeft", GridCorner::LowerLeft},
                                                        {"LowerRight", GridCorner::LowerRight}});
    Description<GridLayoutGroup>("GridLayoutGroup")
        .Base<LayoutGroup>()
        .OnePerObject()
        .Field("cellSize", &GridLayoutGroup::cellSize, &GridLayoutGroup::SetCellSize)
        .Field("spacing", &GridLayoutGroup::spacing, &GridLayoutGroup::SetSpacing)
        .Field("constraint", &GridLayoutGroup::constraint, &GridLayoutGroup::SetConstraint)
        .Field("constraintCount", &GridLayoutGroup::constraintCount, &GridLayoutGroup::SetConstraintCount)
        .Field("startCorner", &GridLayoutGroup::startCorner, &GridLayoutGroup::SetStartCorner)
        .Field("startAxis", &GridLayoutGroup::startAxis, &GridLayoutGroup::SetStartAxis);
}

// `ApplyLayout` divides by the count when the lines run along the fixed axis, so it has to be at
// least 1.
void GridLayoutGroup::OnLoaded() {
    constraintCount = std::max(constraintCount, 1);    // content may contain any number
    LayoutGroup::OnLoaded();
}

// Divides the children by the cells of a line and rounds up: 7 children in lines of 3 give 6 / 3 +
// 1 = 3. Without children it is still 1.
int GridLayoutGroup::CountLines(int others) const {
    const int count = static_cast<int>(rectChildren.size());
    return std::max(count - 1, 0) / std::max(others, 1) + 1;
}

int GridLayoutGroup::CountFitting(RectAxis axis) const {
    const int i = static_cast<int>(axis);
    const float step = cellSize[i] + spacing[i];
    // Cells that don't advance have no limit in number, so all children fit in one line. This also
    // avoids a division by zero.
    if (step <= 0) return std::max(static_cast<int>(rectChildren.size()), 1);
    const float room = GetRectTransform()->GetSize()[i] - GetPaddingAlong(axis);
    // The last cell has no spacing after it, so one spacing is added to the room. Cells of 100
    // with a spacing of 10 in a room of 320 give 330 / 110 = 3. The small addition keeps a
    // rounding error from losing a cell that fits exactly, and a grid that is too narrow still
    // gets one.
    return std::max(TruncateToInt((room + spacing[i] + 0.001f) / step), 1);
}

void GridLayoutGroup::CalculateLayoutInput(RectAxis axis) {
    LayoutGroup::CalculateLayoutInput(axis);
    const int i = static_cast<int>(axis), count = static_cast<int>(rectChildren.size());
    // Each cell counts with its spacing, and the one after the last is taken off: 3 cells of 100
    // with a spacing of 10 need 3 * 110 - 10 = 320, plus the padding.
    const auto sizeOf = [&](int cells) {
        return GetPaddingAlong(axis) + (cellSize[i] + spacing[i]) * static_cast<float>(cells) - spacing[i];
    };
    int least = 1, best = 1;
    if (constraint == GridConstraint::Flexible) {
        // Without a constraint the grid prefers to be about square. Its height follows from the width that it got.
        least = axis == RectAxis::Horizontal ? 1 : CountLines(CountFitting(RectAxis::Horizontal));
        // Ten children prefer 4 columns, as the root of 10 is rounded up. If 4 fit in the width
        // that was set, the height is that of 9 / 4 + 1 = 3 rows.
        best = axis == RectAxis::Horizontal ? static_cast<int>(std::ceil(std::sqrt(static_cast<float>(count)))) : least;
    } else {
        // True for columns on the horizontal axis and for rows on the vertical one. The other axis
        // gets as many lines as the children need.
        const bool isFixed = (constraint == GridConstraint::FixedColumnCount) == (axis == RectAxis::Horizontal);
        least = best = isFixed ? constraintCount : CountLines(constraintCount);
    }
    // Without children the root is 0, which would make the preferred size smaller than one cell.
    SetLayoutInputForAxis(sizeOf(least), sizeOf(std::max(best, 1)), -1, axis);
}

void GridLayoutGroup::ApplyLayout(RectAxis axis) {
    // Widths are set before heights, but a cell needs both to be placed, so that is done in the second pass.
    if (axis == RectAxis::Horizontal) {
        for (RectTransform* child : rectChildren) {
            // Both anchors lie in the parent's upper left corner, so the size delta is the size
            // itself and doesn't change with the parent.
            child->SetAnchors({0, 1}, {0, 1});
            child->SetSizeDelta(cellSize);
        }
        return;
    }
    const int count = static_cast<int>(rectChildren.size());
    int columns = CountFitting(RectAxis::Horizontal), rows = CountFitting(RectAxis::Vertical);
    if (constraint == GridConstraint::FixedColumnCount) {
        columns = constraintCount;
        rows = CountLines(columns);
    } else if (constraint == GridConstraint::FixedRowCount) {
        rows = constraintCount;
        columns = CountLines(rows);
    }
    const bool isHorizontal = startAxis == RectAxis::Horizontal;
    const int perLine = isHorizontal ? columns : rows;
    // Counts the cells that are really occupied, so that the block is aligned by them: two
    // children in a room for five columns use 2. Across the lines the number is counted anew. With
    // 3 fixed columns filled downwards, four children make 2 rows and so use 2 columns.
    const int usedColumns = isHorizontal ? std::clamp(columns, 1, std::max(count, 1)) : CountLines(rows);
    const int usedRows = isHorizontal ? CountLines(columns) : std::clamp(rows, 1, std::max(count, 1));
    const Vector2 used(usedColumns, usedRows);
    const Vector2 needed = used * cellSize + (used - Vector2(1)) * spacing;
    const Vector2 start(GetStartOffset(RectAxis::Horizontal, needed.x), GetStartOffset(RectAxis::Vertical, needed.y));
    const int corner = static_cast<int>(startCorner);
    for (int i = 0; i < count; ++i) {
        int column = isHorizontal ? i % perLine : i / perLine, row = isHorizontal ? i / perLine : i % perLine;
        // Odd corners start at the right, and the last two at the bottom, which relies on the
        // numbers of `GridCorner`. In a grid of 3 by 3 filled by rows, child 3 is in column 0 of
        // row 1; from the lower right corner it goes to column 2 of row 1, and child 0 to column 2
        // of row 2.
        if (corner % 2 == 1) column = usedColumns - 1 - column;
        if (corner / 2 == 1) row = usedRows - 1 - row;
        rectChildren[i]->SetPlace(start + (cellSize + spacing) * Vector2(column, row), cellSize);
    }
}

}    // namespace engine
