#pragma once

#include "Content.h"

namespace builder {

/// Moves the texts, colours, font settings and names of pictures of a template into tables, where its root wants that:
///     "components": [{"type": "UIDataAttach"}, ...]
/// The author writes the plain fields all the same. In the built template each element names its values by index, and equal
/// ones stand there once.
void WriteUITables(Asset& asset);

/// Throws a `SourceError` for a template that names a picture which is not there: in the game it would just never come.
void CheckPictures(const Content& content);

}    // namespace builder
