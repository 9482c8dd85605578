#pragma once

#include "engine/ui/controls/ListScroller.h"

// The second kind of lists that scripts know: a `ListScroller` with its view and its cells under other names, where the cells
// also share a context.
namespace engine::scrolling {

using EasingFunction = Callback<float(float), struct EasingFunctionTag>;

/// What the cells of one list have in common.
struct Context {
    int selectedIndex = -1;    // the entry that is chosen
};

class Scroller final : public ListScroller {};

class ScrollViewBase : public engine::ScrollView {
public:
    std::shared_ptr<Context> context = std::make_shared<Context>();
};

class CellBase : public ListCellView {
public:
    /// The context of the surrounding list; null outside of a list.
    std::shared_ptr<Context> FindContext() const;
};

class ScrollView : public ScrollViewBase {};
class Cell : public CellBase {};
class CommonScrollView final : public ScrollView {};
class CommonCell final : public Cell {};

void Describe();

}    // namespace engine::scrolling
