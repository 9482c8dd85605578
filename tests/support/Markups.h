#pragma once

#include <string>

#include "engine/base/Text.h"

namespace engine {

/// Joins `piece(0)`, `piece(1)` and so on to a text of the given length; by default the longest text that players can send.
template <class Piece>
std::string Repeat(Piece piece, std::size_t length = 64 * 1024) {
    std::string text;
    for (int i = 0; text.size() < length; ++i) text += piece(i);
    return text.substr(0, length);
}

/// One of 20,000 Chinese characters, by its number.
inline std::string Letter(int i) {
    std::string letter;
    AppendCharacter(letter, static_cast<char32_t>(0x4e00 + i % 20000));
    return letter;
}

}    // namespace engine
