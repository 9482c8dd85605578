#pragma once

#include <stdexcept>

#include "core/json/JsonElement.h"

namespace client {

/// A text is no JSON. `index` counts its 16-bit units up to the character that is wrong.
class JsonAnalysisException : public std::runtime_error {
public:
    JsonAnalysisException(const std::string& message, int index) : std::runtime_error(message), index(index) {}
    int index;
};

/// Reads JSON as our servers write it: `JsonConvert::AnalysisJson(reply)` gives an array or an object, or throws a
/// `JsonAnalysisException`. Whatever follows that is ignored, and so is a comma behind the last element of an array.
/// Numbers have no exponent, texts no line break, and nothing lies deeper than 512 levels.
class JsonConvert {
public:
    static JsonElement AnalysisJson(std::string_view text);

private:
    class Reader;
};

}    // namespace client
