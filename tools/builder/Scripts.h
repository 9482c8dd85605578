#pragma once

#include <set>

#include "Source.h"
#include "formats/Packs.h"

namespace builder {

/// Reads the scripts below a folder. Their names are the file names without folders, in lower case, as `require` takes them.
/// Throws for a syntax error, for text that is not UTF-8, and for a name in `known`: the client would never find the second
/// script. Adds the new names to `known`.
std::vector<PackedFile> ReadScripts(const Path& folder, std::set<std::string>& known);

}    // namespace builder
