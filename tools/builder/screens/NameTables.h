#pragma once

#include "Content.h"

namespace builder {

/// Fills the name tables of a template. Its author writes the name that scripts use beside the object,
///     {"name": "Enter", "bind": "enter", "components": [...]}
/// and it goes into the `UINameTable` of the nearest object above, behind those that stand there.
void WriteNameTables(Asset& asset);

}    // namespace builder
