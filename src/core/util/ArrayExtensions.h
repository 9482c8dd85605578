#pragma once

#include <utility>

#include "core/Client.h"
#include "engine/base/Random.h"

namespace client {

/// Shuffles the list by swapping each element with a random one.
template <class List>
void Shuffle(List& list) {
    const int count = static_cast<int>(list.size());
    for (int i = 0; i < count; ++i) {
        using std::swap;
        swap(list[i], list[Random::Below(count)]);
    }
}

}    // namespace client
