#pragma once

#include <optional>

#include "core/Client.h"
#include "engine/base/Text.h"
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
    /// The URL in a text of a `JsonElement`, which has escapes such as "\/" and "\u0026". Any other backslash is removed.
    static std::string ToUrl(const std::string& text) {
        const Json url = Json::parse('"' + text + '"', nullptr, false);
        return Replace(url.is_string() ? url.get<std::string>() : text, "\\", "");
    }
};

}    // namespace client
