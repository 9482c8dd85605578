#pragma once

#include "Source.h"

namespace builder {

/// What a game lacks to start at all, a line each: file, and what belongs there. Only the command asks, as tests build parts of
/// games. Throws a `SourceError` when "game.json" can't be read.
std::vector<std::string> FindGaps(const Path& game);

}    // namespace builder
