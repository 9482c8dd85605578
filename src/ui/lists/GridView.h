#pragma once

#include "ui/lists/ListView.h"

namespace client {

/// A grid of cells of one size, with `arrangeCount` cells in a line.
class GridView final : public ListView {
public:
    enum class ScrollDirectionEnum { Horizontal, Vertical };
    enum class FillDirectionEnum { Forward, Reverse };    // along a line

    static void Describe();

    ScrollDirectionEnum scrollDirection = ScrollDirectionEnum::Horizontal;
    FillDirectionEnum fillDirection = FillDirectionEnum::Forward;
    Vector2 spacing{0.0f}, cellSize{0.0f};    // their sum must be above 0
    int arrangeCount = 1;                     // cells in a line
    bool snapping = false;                    // comes to rest with a line at the beginning of the view
    float snapSpeed = 5;

protected:
    Vector2 CalculateContentSize(int cellCount) override;
    Range CalculateCurrentActiveCellRange(Vector2 scrollPosition) override;
    void LayoutCell(RectTransform& cell, int index) override;
    Vector2 GetCellPositionAtIndex(int index) override;
    void UpdateSnapping() override;

private:
    int Axis() const { return scrollDirection == ScrollDirectionEnum::Horizontal ? 0 : 1; }
    int CountInLine() const { return std::max(arrangeCount, 1); }
    Vector2 Pitch() const { return cellSize + spacing; }
};

}    // namespace client
