#pragma once

#include <algorithm>
#include <utility>
#include <vector>

#include "core/Client.h"
#include "engine/graphics/components/Renderer.h"

namespace client {

/// A renderer, and the order that it has among those that are shown with it.
struct OrderedRenderer {
    Ref<Renderer> renderer;
    int order = 0;
};

/// Spreads sorted renderers over a screen's band, from `order` on and below `maxOrder`: those of the same order keep that in
/// common. Answers how many orders they took beyond the first.
inline int SpreadOrders(const std::vector<OrderedRenderer>& items, int order, int maxOrder, int offset = 0) {
    const int top = maxOrder - 1;
    int current = std::min(order, top), count = 0;
    int previous = items.empty() ? 0 : items.front().order;
    for (const OrderedRenderer& item : items) {
        if (!item.renderer) continue;
        if (std::exchange(previous, item.order) != item.order) {
            current = std::min(current + 1, top);
            ++count;
        }
        item.renderer->sortingOrder = current + offset;
    }
    return count;
}

}    // namespace client
