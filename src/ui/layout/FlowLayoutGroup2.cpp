/*
 * Breaks children into rows and either measures or places them, both with `SetLayout`, so that the
 * two passes wrap alike. `CalculateLayoutInput` measures and keeps the total in `layoutHeight`,
 * which the later placing needs to centre the rows vertically. `SetLayout` collects a row in
 * `rowList` and hands it to `LayoutRow` when the next child doesn't fit. `rowList` and
 * `maxRowWidth` start afresh in each run.
 */
#include "ui/layout/FlowLayoutGroup2.h"

#include <algorithm>

#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace client {

void FlowLayoutGroup2::Describe() {
    DescribeEnum<RowAnchor>("FlowLayoutGroup2.RowAnchor",
                            {{"Upper", RowAnchor::Upper}, {"Middle", RowAnchor::Middle}, {"Lower", RowAnchor::Lower}});
    Description<FlowLayoutGroup2>("Zolten.FlowLayoutGroup2")
        .Base<LayoutGroup>()
        .Stored("spacing", &FlowLayoutGroup2::spacing)
        .Stored("rowAlignment", &FlowLayoutGroup2::rowAlignment)
        .Stored("workingRowWidth", &FlowLayoutGroup2::workingRowWidth)
        .Stored("minRowWidth", &FlowLayoutGroup2::minRowWidth)
        .Stored("rowPadding", &FlowLayoutGroup2::rowPadding)
        .Property("Spacing", &FlowLayoutGroup2::GetSpacing, &FlowLayoutGroup2::SetSpacing)
        .Property("WorkingRowWidth", &FlowLayoutGroup2::GetWorkingRowWidth, &FlowLayoutGroup2::SetWorkingRowWidth)
        .Variable("LastRowWidth", &FlowLayoutGroup2::LastRowWidth)
        .Method("UpdateLayoutHorizontal", &FlowLayoutGroup2::UpdateLayoutHorizontal)
        .Method("UpdateLayoutVertical", &FlowLayoutGroup2::UpdateLayoutVertical);
}

// While a fitter sets the width, the width of the rectangle is a result and can't limit the rows;
// `SetLayout` then wraps at `workingRowWidth`.
bool FlowLayoutGroup2::IsFittingWidth() {
    if (!contentSizeFitter) contentSizeFitter = owner.GetComponent<ContentSizeFitter>();
    return contentSizeFitter && contentSizeFitter->GetHorizontalFit() != FitMode::Unconstrained;
}

void FlowLayoutGroup2::CalculateLayoutInput(RectAxis axis) {
    LayoutGroup::CalculateLayoutInput(axis);
    if (axis == RectAxis::Vertical) {
        layoutHeight = SetLayout(axis, true);
        return;
    }
    // The group asks for at least the room of its widest minimum child, plus padding.
    float width = GetGreatestMinimumChildWidth() + GetPaddingAlong(axis);
    if (IsFittingWidth()) {
        layoutHeight = SetLayout(RectAxis::Vertical, true);    // finds how wide the rows are
        width = std::max({width, minRowWidth, maxRowWidth});
    }
    SetLayoutInputForAxis(width, -1, -1, axis);
}

// Drops the total that `SetLayout` returns, so `layoutHeight` keeps its value. What callers get is
// a fresh `LastRowWidth`.
void FlowLayoutGroup2::Measure(RectAxis axis) {
    LayoutGroup::CalculateLayoutInput(RectAxis::Horizontal);
    SetLayout(axis, true);
}

float FlowLayoutGroup2::GetGreatestMinimumChildWidth() const {
    float width = 0;
    for (const RectTransform* child : rectChildren) width = std::max(width, GetMinSize(*child, RectAxis::Horizontal));
    return width;
}

// `row.width` includes the spacing after each child but the last of the group. With a width of
// 100, a spacing of 10 and three children of 40, the second child fits (50 + 40), and the third
// (100 + 40) begins a new row.
float FlowLayoutGroup2::SetLayout(RectAxis axis, bool layoutInput) {
    const float roomWidth = GetRectTransform()->GetSize().x - GetPaddingAlong(RectAxis::Horizontal);
    const float width = IsFittingWidth() ? workingRowWidth : roomWidth;
    const float top = static_cast<float>(padding.top), bottom = static_cast<float>(padding.bottom);
    // Distance from the edge where the rows begin: from the bottom with a lower alignment, else
    // from the top.
    float y = IsLowerAlign() ? bottom : top;
    Row row;
    maxRowWidth = 0;
    rowList.clear();
    for (std::size_t i = 0; i < rectChildren.size(); ++i) {
        RectTransform* child = rectChildren[IsLowerAlign() ? rectChildren.size() - 1 - i : i];
        // Cut to the row width, so that a child that is too wide still fits into an empty row and
        // never leaves an empty one before it.
        const float childWidth = std::min(GetPreferredSize(*child, RectAxis::Horizontal), width);
        if (row.width + childWidth > width) {
            if (!layoutInput) {
                // Takes off the spacing after the row's last child, which would otherwise shift
                // centred and right-aligned rows.
                row.width -= spacing.x;
                LayoutRow(row, width, CalculateRowVerticalOffset(y, row.height), axis);
            }
            y += row.height + spacing.y;
            // Keeps only the index; width and height start at 0 again.
            row = {.index = row.index + 1};
            rowList.clear();
        }
        rowList.push_back(child);
        row.width += childWidth;
        row.height = std::max(row.height, GetPreferredSize(*child, RectAxis::Vertical));
        if (i + 1 < rectChildren.size()) row.width += spacing.x;
        maxRowWidth = std::max(maxRowWidth, row.width);
    }
    if (!layoutInput) {
        row.width -= spacing.x;    // also here, although the last child has added no spacing
        LayoutRow(row, width - (rowList.size() > 1 ? spacing.x : 0), CalculateRowVerticalOffset(y, row.height), axis);
    }
    rowList.clear();
    // Placing an empty group leaves minus one spacing here, hence the lower limit.
    LastRowWidth = std::max(row.width, 0.0f);
    // `y` began with the padding of one edge, so the other one is added here. A single row of 20
    // between paddings of 10 and 5 gives 35.
    const float total = y + row.height + (IsLowerAlign() ? top : bottom);
    // A horizontal run must not report `total`, because it is a height.
    if (layoutInput && axis == RectAxis::Vertical) SetLayoutInputForAxis(total, total, -1, axis);
    return total;
}

// Turns the distance from `SetLayout` into one from the top. In a group of 300, a row of 40 that
// lies 10 above the bottom gets 250. With a middle alignment and a `layoutHeight` of 100, an
// offset of 10 becomes 150 - 50 + 10 = 110.
float FlowLayoutGroup2::CalculateRowVerticalOffset(float offsetY, float currentRowHeight) const {
    const float groupHeight = GetRectTransform()->GetSize().y;
    if (IsLowerAlign()) return groupHeight - offsetY - currentRowHeight;
    return IsMiddleAlign() ? groupHeight / 2 - layoutHeight / 2 + offsetY : offsetY;
}

void FlowLayoutGroup2::LayoutRow(const Row& row, float maxWidth, float offsetY, RectAxis axis) {
    float x = static_cast<float>(padding.left);
    // Rows beyond the end of the list get no extra padding. With a lower alignment, index 0 is the
    // bottom row.
    if (static_cast<std::size_t>(row.index) < rowPadding.size()) x += rowPadding[static_cast<std::size_t>(row.index)];
    const float rest = GetRectTransform()->GetSize().x - row.width;
    if (IsCenterAlign()) x += rest / 2;
    if (IsRightAlign()) x += rest;
    // The row was filled from the last child backwards; this restores the reading order from left
    // to right.
    if (IsLowerAlign()) std::reverse(rowList.begin(), rowList.end());
    for (RectTransform* item : rowList) {
        const float width = std::min(GetPreferredSize(*item, RectAxis::Horizontal), maxWidth);
        if (axis == RectAxis::Horizontal) {
            SetChildAlongAxis(*item, axis, x, width);
        } else {
            const float height = GetPreferredSize(*item, RectAxis::Vertical), below = row.height - height;
            float y = offsetY;
            // The group's own middle or lower alignment wins over an upper `rowAlignment`, and
            // middle is tested first. A child of 30 in a row of 50 moves down by 10 for middle and
            // by 20 for lower.
            if (IsMiddleAlign() || rowAlignment == RowAnchor::Middle)
                y += below / 2;
            else if (IsLowerAlign() || rowAlignment == RowAnchor::Lower)
                y += below;
            SetChildAlongAxis(*item, axis, y, height);
        }
        x += width + spacing.x;
    }
}

}    // namespace client
