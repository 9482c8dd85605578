/*
 * Runs the `Describe` functions of the list views, their cells, delegates and page scrollers one
 * after another. `ListView` comes before `GridView`, which names it as its base.
 */
#include "ui/lists/DescribeLists.h"

#include "ui/lists/GridView.h"
#include "ui/lists/LinearView.h"
#include "ui/lists/ListViewDelegate.h"
#include "ui/lists/ListViewPageScroll.h"
#include "ui/lists/ListViewPageScroll2.h"
#include "ui/lists/ListViewSimpleDelegate.h"
#include "ui/lists/PageView.h"
#include "ui/lists/PageViewSimpleDelegate.h"

namespace client {

void DescribeLists() {
    ListView::Describe();
    GridView::Describe();
    LinearView::Describe();
    PageView::Describe();
    PageViewSimpleDelegate::Describe();

    ListViewCell::Describe();
    ListViewDelegate::Describe();
    ListViewSimpleDelegate::Describe();

    ListPages::Describe();
    ListViewPageScroll::Describe();
    ListViewPageScroll2::Describe();
}

}    // namespace client
