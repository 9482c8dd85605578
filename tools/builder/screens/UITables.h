#pragma once

#include "Content.h"

namespace builder {

/// Moves the texts, colours, font settings and picture names of a template into tables, if its root has this component:
///     "components": [{"type": "UIDataAttach"}, ...]
/// The author still writes the plain fields. In the built template the elements refer to their values by index, and equal
/// values are stored only once.
void WriteUITables(Asset& asset);

/// Throws a `SourceError` if a template names a picture that does not exist: in the game it would just never appear.
void CheckPictures(const Content& content);

}    // namespace builder
