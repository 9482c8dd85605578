/*
 * Turns a bad list index into an exception whose text names the index and the size.
 */
#include "engine/base/ItemAt.h"

#include <stdexcept>

#include "engine/base/Format.h"

namespace engine {

void CheckIndex(int index, std::size_t size) {
    // The sign is tested before the cast, which would turn -1 into a huge number.
    if (index < 0 || static_cast<std::size_t>(index) >= size)
        throw std::out_of_range(Format("index {0} is outside a list of {1}", index, size));
}

}    // namespace engine
