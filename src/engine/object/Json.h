#pragma once

#include <nlohmann/json.hpp>

#include "engine/object/ValueType.h"

// The library is large, so its code is compiled only once, in Json.cpp.
extern template class nlohmann::basic_json<nlohmann::ordered_map>;

namespace engine {

/// Throws a `std::exception` that says where the text is wrong. Files that people write may contain comments.
Json ParseJson(std::string_view text, bool mayHaveComments = false);
/// Writes one line, or several with this many spaces for each level. Bytes that are not UTF-8 are replaced.
std::string WriteJson(const Json& json, int indent = -1);

}    // namespace engine
