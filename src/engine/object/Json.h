#pragma once

#include <nlohmann/json.hpp>

#include "engine/object/ValueType.h"

// The library is large: its code is made once, in Json.cpp.
extern template class nlohmann::basic_json<nlohmann::ordered_map>;

namespace engine {

/// Throws a `std::exception` that says where the text is wrong. Files that people write may hold comments.
Json ParseJson(std::string_view text, bool mayHaveComments = false);
/// On one line, or with this many blanks a level. Bytes that are no UTF-8 are replaced.
std::string WriteJson(const Json& json, int indent = -1);

}    // namespace engine
