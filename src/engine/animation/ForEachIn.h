#pragma once

#include "engine/object/ValueType.h"

namespace engine {

/// Calls `work` for each item. If that throws a `ContentError`, adds the position of the item to it: "layers[1].states[0]".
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
