#pragma once

#include <utility>

#include "core/Client.h"
#include "engine/base/Random.h"

namespace client {

/// Swaps each element in turn with any one of the list.
template <class List>
void Shuffle(List& list) {
    const int count = static_cast<int>(list.size());
    for (int i = 0; i < count; ++i) {
        using std::swap;
        swap(list[i], list[Random::Below(count)]);
    }
}

}    // namespace client
