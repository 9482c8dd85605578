#pragma once

#include <cstdlib>
#include <limits>
#include <stdexcept>
#include <string>

#include "engine/base/ParseNumber.h"

namespace engine {

/// How often a test repeats its work, or how many minutes it plays: `usual`, multiplied by the variable LONG if that is set.
inline int Rounds(int usual) {
    const char* const wish = std::getenv("LONG");
    const int factor = wish ? ParseNumber<int>(wish).value_or(0) : 1, most = std::numeric_limits<int>::max() / usual;
    if (factor < 1 || factor > most) throw std::out_of_range("LONG must be from 1 to " + std::to_string(most));
    return usual * factor;
}

/// For what only long runs do, such as printing how far they are.
inline bool IsLongRun() { return Rounds(1) > 1; }

}    // namespace engine
