#pragma once

#include "Source.h"
#include "formats/Packs.h"

namespace builder {

/// The scripts below a folder, under the names by which they are required: the file's name alone, in lower case. Throws
/// for a syntax error and for two scripts of one name.
std::vector<PackedFile> ReadScripts(const Path& folder);

}    // namespace builder
