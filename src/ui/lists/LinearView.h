#pragma once

#include "ui/lists/ListView.h"

namespace client {

/// One row or column of cells that each have a size of their own. A column begins at the bottom, as a chat does.
class LinearView final : public ListView {
public:
    enum class ScrollDirectionEnum { Horizontal, Vertical };

    static void Describe();

    ScrollDirectionEnum scrollDirection = ScrollDirectionEnum::Horizontal;
    float spacing = 0;
    bool snapping = false;    // has no effect here

    bool IsBottomUp() const override { return true; }

protected:
    Vector2 CalculateContentSize(int cellCount) override;
    Range CalculateCurrentActiveCellRange(Vector2 scrollPosition) override;
    void LayoutCell(RectTransform& cell, int index) override;
    Vector2 GetCellPositionAtIndex(int index) override;

private:
    int Axis() const { return scrollDirection == ScrollDirectionEnum::Horizontal ? 0 : 1; }
    int GetCellIndexAtPosition(float position) const;

    std::vector<float> cellSizeArray, cellOffsetArray;    // along the axis, from the beginning of the content
};

}    // namespace client
