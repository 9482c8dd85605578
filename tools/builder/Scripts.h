#pragma once

#include <set>

#include "Source.h"
#include "formats/Packs.h"

namespace builder {

/// The scripts below a folder, under the names by which they are required: the file's name alone, in lower case. Throws for a
/// syntax error, and for a name that is among the `known` ones: the client would never find the second script. Adds theirs.
std::vector<PackedFile> ReadScripts(const Path& folder, std::set<std::string>& known);

}    // namespace builder
