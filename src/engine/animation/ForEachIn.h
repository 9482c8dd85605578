#pragma once

#include "engine/object/ValueType.h"

namespace engine {

/// Adds to a mistake in one item of a list where that stands: "layers[1].states[0]".
template <class List, class Work>
void ForEachIn(List& list, const char* name, Work work) {
    for (std::size_t i = 0; i < list.size(); ++i) {
        try {
            work(list[i]);
        } catch (const ContentError& error) {
            throw error.Inside("." + std::string(name) + "[" + std::to_string(i) + "]");
        }
    }
}

}    // namespace engine
