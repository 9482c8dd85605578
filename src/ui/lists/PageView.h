#pragma once

#include "ui/lists/ListView.h"

namespace client {

/// Pages of one size, the current one in the middle of the view and its neighbours smaller. Vertical ones begin at the bottom.
class PageView final : public ListView {
public:
    enum class PageDirectionEnum { Horizontal, Vertical };

    static void Describe();

    PageDirectionEnum pageDirection = PageDirectionEnum::Horizontal;
    Vector2 pageSize{0.0f};    // along the direction of the pages, this plus `spacing` must be above 0
    float spacing = 0;
    float pageScale = 0.7f;    // lower limit for the scale of a page
    float scaleRange = 200;    // distance from the middle, in world units, at which a page has half its size; 0: no scaling
    bool snapping = false;     // comes to rest with a page in the middle
    float snapSpeed = 1;

    /// The page next to the middle of the view.
    int GetActiveCellsMiddleIndex();
    bool IsBottomUp() const override { return true; }

protected:
    Vector2 CalculateContentSize(int cellCount) override;
    Range CalculateCurrentActiveCellRange(Vector2 scrollPosition) override;
    void LayoutCell(RectTransform& cell, int index) override;
    Vector2 GetCellPositionAtIndex(int index) override;
    void UpdateCell(RectTransform& cell, int index) override;
    void UpdateSnapping() override;

private:
    int Axis() const { return pageDirection == PageDirectionEnum::Horizontal ? 0 : 1; }
    float Pitch() const { return pageSize[Axis()] + spacing; }
    /// The empty space before the first page and behind the last one, so that both can reach the middle.
    float Margin() const { return (GetViewSize()[Axis()] - pageSize[Axis()]) * 0.5f; }
    /// How much of the content has left the view at its beginning.
    float Hidden(Vector2 scrollPosition) const { return scrollPosition[Axis()] * GetRoom()[Axis()]; }
};

}    // namespace client
