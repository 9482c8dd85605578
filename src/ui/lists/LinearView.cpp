/*
 * Places cells of different sizes one after another along one axis. `CalculateContentSize` asks
 * for each cell's size and fills two tables, sizes and offsets. The range, layout and position
 * methods only read these, so it has to run before them and again when the cells change;
 * `ListView` sees to that.
 */
#include "ui/lists/LinearView.h"

#include "engine/object/Describe.h"

namespace client {

void LinearView::Describe() {
    DescribeEnum<ScrollDirectionEnum>("LinearView.ScrollDirectionEnum", {{"Horizontal", ScrollDirectionEnum::Horizontal},
                                                                         {"Vertical", ScrollDirectionEnum::Vertical}});
    Description<LinearView>("LinearView")
        .Base<ListView>()
        .Stored("scrollDirection", &LinearView::scrollDirection)
        .Stored("spacing", &LinearView::spacing)
        .Stored("snapping", &LinearView::snapping);
}

Vector2 LinearView::CalculateContentSize(int cellCount) {
    cellSizeArray.clear();
    cellOffsetArray.clear();
    const int axis = Axis();
    Vector2 total(0.0f);
    for (int index = 0; index < cellCount; ++index) {
        Vector2 size = GetCellSizeDel(index);
        // NaN fails `> 0`, so NaN, negative and infinite sizes all become 0. A single NaN would
        // otherwise pass through `total` into each later offset and spoil the order that the
        // binary search needs.
        for (int i = 0; i < 2; ++i)
            if (!(size[i] > 0) || std::isinf(size[i])) size[i] = 0;
        cellSizeArray.push_back(size[axis]);
        cellOffsetArray.push_back(total[axis]);
        total[axis] += size[axis] + spacing;
        total[1 - axis] = std::max(total[1 - axis], size[1 - axis]);
    }
    return total;
}

int LinearView::GetCellIndexAtPosition(float position) const {
    return static_cast<int>(std::lower_bound(cellOffsetArray.begin(), cellOffsetArray.end(), position) - cellOffsetArray.begin());
}

ListView::Range LinearView::CalculateCurrentActiveCellRange(Vector2 scrollPosition) {
    const int axis = Axis();
    // With offsets 0, 110 and 220, 150 hidden and a view of 100, the searches give 2 - 1 = 1 and
    // 3, which means cells 1 and 2.
    const float hidden = scrollPosition[axis] * GetRoom()[axis];
    // The cell before the first one that begins in sight may reach into it.
    return {GetCellIndexAtPosition(hidden) - 1, GetCellIndexAtPosition(hidden + GetViewSize()[axis])};
}

void LinearView::LayoutCell(RectTransform& cell, int index) {
    cell.SetAnchors({0, 0}, {0, 0});
    cell.SetPivot({0, 0});
    cell.SetAnchoredPosition(GetCellPositionAtIndex(index));
    cell.SetSizeWithCurrentAnchors(Axis() == 0 ? RectAxis::Horizontal : RectAxis::Vertical, cellSizeArray[index]);
}

Vector2 LinearView::GetCellPositionAtIndex(int index) {
    Vector2 position(0.0f);
    // An empty list has no offset for index 0, which an immediate jump still asks for; the
    // beginning is returned then.
    if (index < static_cast<int>(cellOffsetArray.size())) position[Axis()] = cellOffsetArray[index];
    return position;
}

}    // namespace client
