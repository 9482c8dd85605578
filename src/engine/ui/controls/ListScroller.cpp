#include "engine/ui/controls/ListScroller.h"

#include "engine/object/Describe.h"

namespace engine {

void ListCellView::Describe() {
    Description<ListCellView>("ListCellView")
        .Base<Component>()
        .Field("identifier", &ListCellView::identifier)
        .Variable("cellIndex", &ListCellView::cellIndex)
        .Variable("dataIndex", &ListCellView::dataIndex);
}

void ListScroller::Describe() {
    using enum TweenType;
    DescribeEnum<TweenType>("ListScroller.TweenType", {{"Immediate", Immediate},
                                                       {"Linear", Linear},
                                                       {"Spring", Spring},
                                                       {"InQuadratic", InQuadratic},
                                                       {"OutQuadratic", OutQuadratic},
                                                       {"InOutQuadratic", InOutQuadratic},
                                                       {"InCubic", InCubic},
                                                       {"OutCubic", OutCubic},
                                                       {"InOutCubic", InOutCubic},
                                                       {"InQuartic", InQuartic},
                                                       {"OutQuartic", OutQuartic},
                                                       {"InOutQuartic", InOutQuartic},
                                                       {"InQuintic", InQuintic},
                                                       {"OutQuintic", OutQuintic},
                                                       {"InOutQuintic", InOutQuintic},
                                                       {"InSine", InSine},
                                                       {"OutSine", OutSine},
                                                       {"InOutSine", InOutSine},
                                                       {"InExponential", InExponential},
                                                       {"OutExponential", OutExponential},
                                                       {"InOutExponential", InOutExponential},
                                                       {"InCircular", InCircular},
                                                       {"OutCircular", OutCircular},
                                                       {"InOutCircular", InOutCircular},
                                                       {"InBounce", InBounce},
                                                       {"OutBounce", OutBounce},
                                                       {"InOutBounce", InOutBounce},
                                                       {"InBack", InBack},
                                                       {"OutBack", OutBack},
                                                       {"InOutBack", InOutBack},
                                                       {"InElastic", InElastic},
                                                       {"OutElastic", OutElastic},
                                                       {"InOutElastic", InOutElastic}});
    lua::DescribeCallback<VisibilityChanged>("Lists.VisibilityChanged");
    lua::DescribeCallback<WillRecycle>("Lists.WillRecycle");
    lua::DescribeCallback<Scrolled>("Lists.Scrolled");
    lua::DescribeCallback<Snapped>("Lists.Snapped");
    lua::DescribeCallback<ScrollingChanged>("Lists.ScrollingChanged");
    lua::DescribeCallback<TweeningChanged>("Lists.TweeningChanged");
    lua::DescribeCallback<ScrollingEnded>("Lists.ScrollingEnded");
    lua::DescribeCallback<JumpedToCenter>("Lists.JumpedToCenter");
    Description<ListScroller>("ListScroller").Base<Component>();
}

}    // namespace engine
