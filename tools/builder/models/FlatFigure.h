#pragma once

#include "Content.h"

namespace builder {

/// Adds a flat figure: "bird.flat.json" gives "bird.flat", with the picture that it names. docs/animation.md shows one.
void AddFlatFigure(Content& content, const std::string& bundle, const Path& file);

}    // namespace builder
