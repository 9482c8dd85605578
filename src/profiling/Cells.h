#pragma once

#include <cstdint>
#include <string>

#include "core/Client.h"

namespace client {

/// Prepares a text for one cell of a report's table. Replaces commas and line breaks, which end the cell or the row, and double
/// quotes, because readers take everything up to the next double quote for the same cell.
inline std::string InCell(std::string text) {
    for (char& character : text) {
        if (character == ',' || character == '\n' || character == '\r') character = ' ';
        if (character == '"') character = '\'';
    }
    return text;
}

constexpr double ToKb(std::int64_t bytes) { return static_cast<double>(bytes) / 1024; }

}    // namespace client
