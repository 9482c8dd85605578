/*
 * Describes the list classes of this namespace to scripts and finds the context that a cell shares
 * with its list. Each class is described after its base if that belongs here as well, and a cell
 * reads its context through the view above it.
 */
#include "engine/ui/controls/ScrollLists.h"

#include "engine/object/Describe.h"

namespace engine::scrolling {

// Searches again on each call, so a context that is exchanged in the view is found the next time.
std::shared_ptr<Context> CellBase::FindContext() const {
    const auto* view = owner.GetComponentInParents<ScrollViewBase>(true);
    return view ? view->context : nullptr;
}

void Describe() {
    lua::DescribeCallback<EasingFunction>("ScrollingEase.EasingFunction");
    Description<Context>("Scrolling.V9.Context")
        .Constructor([] { return std::make_shared<Context>(); })
        .Variable("selectedIndex", &Context::selectedIndex);
    Description<Scroller>("Scrolling.Scroller").Base<ListScroller>();
    Description<ScrollViewBase>("Scrolling.ScrollViewBase_Scrolling_V9_Context")
        .Base<engine::ScrollView>()
        .Variable("context", &ScrollViewBase::context);
    Description<CellBase>("Scrolling.CellBase_Scrolling_V9_Context")
        .Base<ListCellView>()
        .Property("context", &CellBase::FindContext);
    Description<ScrollView>("Scrolling.V9.ScrollView").Base<ScrollViewBase>();
    Description<Cell>("Scrolling.V9.Cell").Base<CellBase>();
    Description<CommonScrollView>("Scrolling.V9.CommonScrollView").Base<ScrollView>();
    Description<CommonCell>("Scrolling.V9.CommonCell").Base<Cell>();
}

}    // namespace engine::scrolling
