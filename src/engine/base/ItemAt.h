#pragma once

#include <cstddef>

namespace engine {

/// Throws `std::out_of_range` unless a list of that size has the index.
void CheckIndex(int index, std::size_t size);

/// `list.at(index)` for an index that a script gives: the error is in words that its writer understands.
template <class List>
auto& ItemAt(List& list, int index) {
    CheckIndex(index, list.size());
    return list[static_cast<std::size_t>(index)];
}

}    // namespace engine
