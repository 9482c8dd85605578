#pragma once

#include <optional>

#include "core/Client.h"
#include "engine/object/Json.h"

namespace client {

/// Reads a value, list or described record from a JSON text: `JsonUtil::FromJson<std::vector<std::string>>(text)`.
/// "null" gives nothing; a text that does not fit throws.
struct JsonUtil {
    template <class T>
    static std::optional<T> FromJson(std::string_view text) {
        if (text == "null") return std::nullopt;
        T value{};
        ValueTypeOf<T>().Read(&value, ParseJson(text), NoReferences());
        return value;
    }
};

}    // namespace client
