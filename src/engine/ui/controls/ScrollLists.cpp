#include "engine/ui/controls/ScrollLists.h"

#include "engine/object/Describe.h"

namespace engine::scrolling {

void Describe() {
    lua::DescribeCallback<EasingFunction>("ScrollingEase.EasingFunction");
    Description<Scroller>("Scrolling.Scroller").Base<Component>();
    Description<ScrollViewBase>("Scrolling.ScrollViewBase_Scrolling_V9_Context").Base<Component>();
    Description<CellBase>("Scrolling.CellBase_Scrolling_V9_Context").Base<Component>();
    Description<Context>("Scrolling.V9.Context").Constructor([] { return std::make_shared<Context>(); });
    Description<ScrollView>("Scrolling.V9.ScrollView").Base<ScrollViewBase>();
    Description<Cell>("Scrolling.V9.Cell").Base<CellBase>();
    Description<CommonScrollView>("Scrolling.V9.CommonScrollView").Base<ScrollView>();
    Description<CommonCell>("Scrolling.V9.CommonCell").Base<Cell>();
}

}    // namespace engine::scrolling
