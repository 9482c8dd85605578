#pragma once

#include <cstddef>

namespace engine {

/// Throws `std::out_of_range` if the index is not valid for a list of this size.
void CheckIndex(int index, std::size_t size);

/// `list.at(index)` for an index from a script: the error message is written for script authors.
template <class List>
auto& ItemAt(List& list, int index) {
    CheckIndex(index, list.size());
    return list[static_cast<std::size_t>(index)];
}

}    // namespace engine
