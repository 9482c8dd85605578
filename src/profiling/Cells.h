#pragma once

#include <string>

#include "core/Client.h"

namespace client {

/// A text for one cell of a report's table: without what would end the cell or the row. Double quotes become single ones, as
/// readers take all up to the next double one for the same cell.
inline std::string InCell(std::string text) {
    for (char& character : text) {
        if (character == ',' || character == '\n' || character == '\r') character = ' ';
        if (character == '"') character = '\'';
    }
    return text;
}

/// Bytes as the tables show them.
constexpr double ToKb(std::int64_t bytes) { return static_cast<double>(bytes) / 1024; }

}    // namespace client
