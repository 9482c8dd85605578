#pragma once

#include <cstdint>

namespace server {

/// The messages of the sample game. Each travels in a frame: its length (32 bits, without these four bytes), then the
/// message. All numbers are little-endian. A message begins with its number (16 bits) and 16 bits of zero; what follows
/// is named below. A text is its length in bytes (16 bits) and its UTF-8 bytes; places are three 32-bit fractions.
enum class Message : std::uint16_t {
    // From the player
    Login = 1001,     // text name; all but `Ping` is ignored before it
    Chat = 1002,      // text
    Ping = 1003,      // uint32 anything
    Move = 1004,      // place x, y, z
    Travel = 1005,    // int32 scene: wants to go there
    Arrive = 1006,    // int32 scene: the map that he asked for shows

    // To the player
    ChangeScene = 1100,    // int32 scene; the client holds it back until the scene's files are there
    Welcome = 1101,        // uint32 role, int32 scene; from now on he sees and hears those on that map
    Said = 1102,           // uint32 role, text name, text; to all on the map, the speaker too
    Pong = 1103,           // uint32 as sent
    Moved = 1104,          // uint32 role, text name, place x, y, z; to the others there, and to who comes later
    Left = 1105,           // uint32 role; to the others there
};

constexpr std::int32_t firstScene = 1;

}    // namespace server
