/*
 * Registers the cell type by name, with its identifier, its two indices and `RefreshCellView`,
 * which derived cells override to show their data.
 */
#include "engine/ui/controls/ListCellView.h"

#include "engine/object/Describe.h"

namespace engine {

void ListCellView::Describe() {
    Description<ListCellView>("ListCellView")
        .Base<Component>()
        .Field("identifier", &ListCellView::identifier)
        .Variable("cellIndex", &ListCellView::cellIndex)
        .Variable("dataIndex", &ListCellView::dataIndex)
        .Method("RefreshCellView", &ListCellView::RefreshCellView);
}

}    // namespace engine
