#pragma once

#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>

namespace server {

/// The messages of the sample game. Each travels in a frame: its length (32 bits, without these four bytes), then the
/// message. All numbers are little-endian. A message begins with its number (16 bits) and 16 bits of zero; what follows
/// is named below. A text is its length in bytes (16 bits) and its UTF-8 bytes; places are three 32-bit fractions.
enum class Message : std::uint16_t {
    // From the player
    Login = 1001,     // text name; before it, only `Ping` is accepted
    Chat = 1002,      // text
    Ping = 1003,      // uint32 any value, which `Pong` returns
    Move = 1004,      // place x, y, z
    Travel = 1005,    // int32 scene: asks to go there
    Arrive = 1006,    // int32 scene: the requested map is shown
    Throw = 1007,     // place x, y, z: where the star will land

    // To the player
    ChangeScene = 1100,    // int32 scene; the client holds the message back until the scene's files are loaded
    Welcome = 1101,        // uint32 role, int32 scene; the player now gets the messages of that map
    Said = 1102,           // uint32 role, text name, text; to all on the map, the speaker too
    Pong = 1103,           // uint32 as sent
    Moved = 1104,          // uint32 role, text name, place x, y, z; to the others there, and to players who arrive later
    Left = 1105,           // uint32 role; to the others there
    Thrown = 1106,         // uint32 role, place x, y, z; to the others there
};

constexpr std::int32_t firstScene = 1;

/// A message with its fields, without the length in front: Write(Message::Said, role, name, "hello").
template <class... Fields>
std::string Write(Message message, const Fields&... fields) {
    std::string bytes;
    const auto add = [&](const auto& field) {
        if constexpr (std::convertible_to<decltype(field), std::string_view>) {
            const std::string_view text = field;
            const auto length = static_cast<std::uint16_t>(text.size());
            bytes.append(reinterpret_cast<const char*>(&length), sizeof(length)).append(text);
        } else {
            static_assert(std::is_arithmetic_v<std::remove_cvref_t<decltype(field)>>);
            bytes.append(reinterpret_cast<const char*>(&field), sizeof(field));
        }
    };
    add(static_cast<std::uint32_t>(message));
    (add(fields), ...);
    return bytes;
}
/// A message as it is sent, with its length in front.
inline std::string Frame(std::string_view message) {
    const auto length = static_cast<std::uint32_t>(message.size());
    return std::string(reinterpret_cast<const char*>(&length), sizeof(length)).append(message);
}

}    // namespace server
