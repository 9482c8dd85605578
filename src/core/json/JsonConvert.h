#pragma once

#include <stdexcept>

#include "core/json/JsonElement.h"

namespace client {

/// Thrown for invalid JSON. `index` is the position of the wrong character, in 16-bit units.
class JsonAnalysisException : public std::runtime_error {
public:
    JsonAnalysisException(const std::string& message, int index) : std::runtime_error(message), index(index) {}
    int index;
};

/// Reads JSON as our servers write it: `JsonConvert::AnalysisJson(reply)` gives an array or an object, or throws a
/// `JsonAnalysisException`. Text after that is ignored, and so is a comma after the last element of an array.
/// Numbers have no exponent, strings no line break, and values are nested at most 512 levels deep.
class JsonConvert {
public:
    static JsonElement AnalysisJson(std::string_view text);

private:
    class Reader;
};

}    // namespace client
