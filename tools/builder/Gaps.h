#pragma once

#include "Source.h"

namespace builder {

/// Lists what a game or one of its screens waits for, but the game does not have: a line for each missing part. Only the command
/// line calls this, because tests build parts of games. Throws a `SourceError` when "game.json" can't be read.
std::vector<std::string> FindGaps(const Path& game);

}    // namespace builder
