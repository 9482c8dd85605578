/*
 * Makes the callback-driven data source and its cell type known to scripts, and adds `SetDelegate`
 * to `ListScroller` to connect them. A script creates the source, sets its three callbacks and
 * then passes it on; from there the scroller asks the source for the count, sizes and cells.
 */
#include "ui/lists/ListViewDelegate.h"

#include "engine/object/Describe.h"
#include "ui/lists/ListViewCell.h"

namespace client {

void ListViewCell::Describe() {
    lua::DescribeCallback<RefreshCell>("ListViewCell.RefreshCell");
    Description<ListViewCell>("ListViewCell").Base<ListCellView>();
}

void ListViewDelegate::Describe() {
    lua::DescribeCallback<NumberOfCellsDelegate>("ListViewDelegate.NumberOfCellsDelegate");
    lua::DescribeCallback<CellViewSizeDelegate>("ListViewDelegate.CellViewSizeDelegate");
    lua::DescribeCallback<CellViewDelegate>("ListViewDelegate.CellViewDelegate");
    Description<ListViewDelegate>("ListViewDelegate")
        .Base<Object>()
        .Constructor([] { return MakeAsset<ListViewDelegate>(); })
        .Variable("numberOfCellsDel", &ListViewDelegate::numberOfCellsDel)
        .Variable("cellViewSizeDel", &ListViewDelegate::cellViewSizeDel)
        .Variable("cellViewDel", &ListViewDelegate::cellViewDel)
        .Method("GetNumberOfCells", &ListViewDelegate::GetNumberOfCells)
        .Method("GetCellViewSize", &ListViewDelegate::GetCellViewSize)
        .Method("GetCellView", &ListViewDelegate::GetCellView);
    // A null source takes the current one away. The `Ref` is built from the object together with
    // its `ListDataSource` side.
    Extension<ListScroller>("ListViewDelegate").Method("SetDelegate", [](ListScroller& self, ListViewDelegate* source) {
        self.SetDataSource(source ? Ref<ListDataSource>(source, *source) : nullptr);
    });
}

}    // namespace client
