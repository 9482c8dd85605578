#pragma once

#include "engine/ui/controls/ListScroller.h"
#include "ui/lists/ListViewCell.h"
#include "ui/lists/LoggedOnce.h"

namespace client {

/// Fills the `ListScroller` of its object with copies of one template:
///     source.NumberOfCellsDel = function() return #lines end
///     source.CellSizeDel = function(index) return lines[index + 1].height end    -- optional; the default is the template's size
///     source.CellRefreshDel = function(cell, index) Show(cell, lines[index + 1]) end
class ListViewSimpleDelegate final : public Component, public ListDataSource {
public:
    using NumberOfCellsDelegate = Callback<int(), struct SimpleNumberOfCellsTag>;
    using CellSizeDelegate = Callback<int(int dataIndex), struct CellSizeTag>;
    using CellRefreshDelegate = Callback<void(ListViewCell* cell, int dataIndex, int cellIndex), struct SimpleCellRefreshTag>;

    static void Describe();

    NumberOfCellsDelegate NumberOfCellsDel;
    CellSizeDelegate CellSizeDel;
    CellRefreshDelegate CellRefreshDel;

    ListViewCell* GetCellTemplate() const { return cellTemplate.Get(); }
    void SetCellTemplate(ListViewCell* value);

    int GetNumberOfCells(ListScroller* scroller) override;
    float GetCellViewSize(ListScroller* scroller, int dataIndex) override;
    ListCellView* GetCellView(ListScroller* scroller, int dataIndex, int cellIndex) override;
    ListViewCell* CreateCell();

    void OnCreated() override;

private:
    void Refresh(ListViewCell& cell);

    Ref<ListViewCell> cellTemplate;
    Ref<ListScroller> scroller;
    Ref<RectTransform> cellTemplateRect;
    LoggedOnce errors;
};

}    // namespace client
