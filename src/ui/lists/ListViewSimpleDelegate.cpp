/*
 * Feeds a `ListScroller` from one cell template and three callbacks. On creation it makes itself
 * the data source; the scroller then asks it for the count, sizes and cells. `GetCellView` writes
 * the indices into a cell and has `CellRefreshDel` fill it, and later refreshes take the same
 * path. The size and refresh callbacks run through `errors`, so that the scroller still gets a
 * size or a cell if one fails.
 */
#include "ui/lists/ListViewSimpleDelegate.h"

#include "engine/object/Describe.h"

namespace client {

void ListViewSimpleDelegate::Describe() {
    lua::DescribeCallback<NumberOfCellsDelegate>("ListViewSimpleDelegate.NumberOfCellsDelegate");
    lua::DescribeCallback<CellSizeDelegate>("ListViewSimpleDelegate.CellSizeDelegate");
    lua::DescribeCallback<CellRefreshDelegate>("ListViewSimpleDelegate.CellRefreshDelegate");
    Description<ListViewSimpleDelegate>("ListViewSimpleDelegate")
        .Base<Component>()
        .Needs<ListScroller>()
        .Stored("cellTemplate", &ListViewSimpleDelegate::cellTemplate)
        .Property("CellTemplate", &ListViewSimpleDelegate::GetCellTemplate, &ListViewSimpleDelegate::SetCellTemplate)
        .Variable("NumberOfCellsDel", &ListViewSimpleDelegate::NumberOfCellsDel)
        .Variable("CellSizeDel", &ListViewSimpleDelegate::CellSizeDel)
        .Variable("CellRefreshDel", &ListViewSimpleDelegate::CellRefreshDel)
        .Method("GetNumberOfCells", &ListViewSimpleDelegate::GetNumberOfCells)
        .Method("GetCellViewSize", &ListViewSimpleDelegate::GetCellViewSize)
        .Method("GetCellView", &ListViewSimpleDelegate::GetCellView)
        .Method("CreateCell", &ListViewSimpleDelegate::CreateCell);
}

void ListViewSimpleDelegate::OnCreated() {
    scroller = owner.GetComponent<ListScroller>();
    if (scroller) scroller->SetDataSource({this, *this});
    // Runs the stored template through the setter, as only that derives `cellTemplateRect`.
    SetCellTemplate(cellTemplate.Get());
}

void ListViewSimpleDelegate::SetCellTemplate(ListViewCell* value) {
    cellTemplate = value;
    cellTemplateRect = value ? As<RectTransform>(&value->GetTransform()) : nullptr;
}

int ListViewSimpleDelegate::GetNumberOfCells(ListScroller*) { return NumberOfCellsDel(); }

float ListViewSimpleDelegate::GetCellViewSize(ListScroller* list, int dataIndex) {
    int size = 0;
    // If the callback is unset or fails, the size comes from the template, or is 10 without one.
    if (CellSizeDel && errors.Try("CellSizeDel", [&] { size = CellSizeDel(dataIndex); })) return static_cast<float>(size);
    if (!cellTemplateRect) return 10;
    return cellTemplateRect->GetSize()[list && list->IsHorizontal() ? 0 : 1];
}

ListCellView* ListViewSimpleDelegate::GetCellView(ListScroller* list, int dataIndex, int cellIndex) {
    auto* const cell = list ? As<ListViewCell>(list->GetCellView(cellTemplate.Get())) : nullptr;
    if (!cell) return nullptr;
    // Written before `Refresh`, which passes both indices on and skips a cell with a negative
    // `dataIndex`.
    cell->dataIndex = dataIndex;
    cell->cellIndex = cellIndex;
    // Set once for each object and kept when the object is used again. `Refresh` reads the indices
    // at the time of the call, so it fills the cell for its current place.
    if (!cell->refreshCell)
        cell->refreshCell = [self = Ref<ListViewSimpleDelegate>(this), ref = Ref<ListViewCell>(cell)] {
            if (self && ref) self->Refresh(*ref);
        };
    Refresh(*cell);
    return cell;
}

void ListViewSimpleDelegate::Refresh(ListViewCell& cell) {
    if (cell.dataIndex < 0) return;    // it has left the view
    errors.Try("CellRefreshDel", [&] {
        // Thrown inside `Try`, so that an unset callback is handled like one that fails.
        if (!CellRefreshDel) throw std::runtime_error("no callback fills the cells");
        CellRefreshDel(&cell, cell.dataIndex, cell.cellIndex);
    });
}

ListViewCell* ListViewSimpleDelegate::CreateCell() {
    return cellTemplate ? Clone(cellTemplate->owner).GetComponent<ListViewCell>() : nullptr;
}

}    // namespace client
