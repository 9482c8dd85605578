#pragma once

#include <algorithm>
#include <utility>
#include <vector>

#include "core/Client.h"
#include "engine/graphics/components/Renderer.h"

namespace client {

/// A renderer, and its sorting order among the renderers shown together with it.
struct OrderedRenderer {
    Ref<Renderer> renderer;
    int order = 0;
};

/// Assigns sorting orders from `order` up to below `maxOrder` to renderers that are sorted by `OrderedRenderer::order`. Those
/// with the same value get the same order. Returns the number of orders used beyond the first.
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
