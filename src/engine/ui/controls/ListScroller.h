#pragma once

#include "engine/base/Callback.h"
#include "engine/base/Maths.h"
#include "engine/object/Component.h"

namespace engine {

/// One entry of a `ListScroller`, used again for others when it has left the view.
class ListCellView : public Component {
public:
    static void Describe();

    std::string identifier;    // of the template that it was made from
    int cellIndex = -1, dataIndex = -1;
};

/// Stands for a list that only holds the entries in view. Scripts know its callbacks and ways to move; it shows nothing yet.
class ListScroller final : public Component {
public:
    /// How a jump to an entry moves.
    enum class TweenType {
        Immediate,
        Linear,
        Spring,
        InQuadratic,
        OutQuadratic,
        InOutQuadratic,
        InCubic,
        OutCubic,
        InOutCubic,
        InQuartic,
        OutQuartic,
        InOutQuartic,
        InQuintic,
        OutQuintic,
        InOutQuintic,
        InSine,
        OutSine,
        InOutSine,
        InExponential,
        OutExponential,
        InOutExponential,
        InCircular,
        OutCircular,
        InOutCircular,
        InBounce,
        OutBounce,
        InOutBounce,
        InBack,
        OutBack,
        InOutBack,
        InElastic,
        OutElastic,
        InOutElastic
    };
    using VisibilityChanged = Callback<void(ListCellView*), struct VisibilityChangedTag>;
    using WillRecycle = Callback<void(ListCellView*), struct WillRecycleTag>;
    using Scrolled = Callback<void(ListScroller*, Vector2, float), struct ScrolledTag>;
    using Snapped = Callback<void(ListScroller*, int, int, ListCellView*), struct SnappedTag>;
    using ScrollingChanged = Callback<void(ListScroller*, bool), struct ScrollingChangedTag>;
    using TweeningChanged = Callback<void(ListScroller*, bool), struct TweeningChangedTag>;
    using ScrollingEnded = Callback<void(ListScroller*, int, int), struct ScrollingEndedTag>;
    using JumpedToCenter = Callback<void(ListScroller*, int), struct JumpedToCenterTag>;

    static void Describe();
};

}    // namespace engine
