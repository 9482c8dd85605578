#pragma once

struct lua_State;

namespace engine::lua {

/// The library `struct` of the scripts, which turns values into bytes and back:
///     local bytes = struct.pack(">I2s", 1001, "hello")
///     local id, text, next = struct.unpack(">I2s", bytes)
/// In a format, ">" and "<" choose the byte order and "!n" aligns to n bytes. Values: b, h, i, l and B, H, I, L are
/// integers of 1, 2, 4 and 8 bytes, "in" and "In" of n bytes; f and d fractions; s a text with a zero behind; "cn" a
/// text of n bytes, "c0" one as long as the number before it says; x a byte that is skipped.
int OpenStruct(lua_State* lua);

}    // namespace engine::lua
