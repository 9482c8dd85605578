#pragma once

#include "core/Client.h"
#include "engine/ui/controls/ListScroller.h"

namespace client {

/// Fills a `ListScroller` by callbacks alone, for lists with several templates:
///     source = ListViewDelegate()
///     source.numberOfCellsDel = function() return #lines end
///     source.cellViewSizeDel = function(index) return lines[index + 1].height end
///     source.cellViewDel = function(scroller, index) local cell = scroller:GetCellView(row) ... return cell end
///     scroller:SetDelegate(source)
class ListViewDelegate final : public Object, public ListDataSource {
public:
    using NumberOfCellsDelegate = Callback<int(), struct NumberOfCellsTag>;
    using CellViewSizeDelegate = Callback<int(int dataIndex), struct CellViewSizeTag>;
    using CellViewDelegate = Callback<ListCellView*(ListScroller* scroller, int dataIndex, int cellIndex), struct CellViewTag>;

    static void Describe();

    NumberOfCellsDelegate numberOfCellsDel;
    CellViewSizeDelegate cellViewSizeDel;
    CellViewDelegate cellViewDel;

    int GetNumberOfCells(ListScroller*) override { return numberOfCellsDel(); }
    float GetCellViewSize(ListScroller*, int dataIndex) override { return static_cast<float>(cellViewSizeDel(dataIndex)); }
    ListCellView* GetCellView(ListScroller* scroller, int dataIndex, int cellIndex) override {
        return cellViewDel(scroller, dataIndex, cellIndex);
    }
};

}    // namespace client
