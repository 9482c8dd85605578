#pragma once

#include "Content.h"

namespace builder {

/// Fills the name tables of a template. The author writes the name for scripts into the object,
///     {"name": "Enter", "bind": "enter", "components": [...]}
/// and this function appends it to the `UINameTable` of the nearest object above.
void WriteNameTables(Asset& asset);

}    // namespace builder
