#pragma once

struct lua_State;

namespace engine::lua {

/// The script library `struct`, which turns values into bytes and back:
///     local bytes = struct.pack(">I2s", 1001, "hello")
///     local id, text, next = struct.unpack(">I2s", bytes)
/// In a format, ">" and "<" choose the byte order and "!n" aligns to n bytes. Values: b, h, i, l and B, H, I, L are signed and
/// unsigned integers of 1, 2, 4 and 8 bytes, "in" and "In" of n bytes; f and d are floating-point numbers of 4 and 8 bytes; s
/// is a text that ends with a zero byte; "cn" is a text of n bytes, "c0" one whose length is the number before it; x is a byte
/// that is skipped.
int OpenStruct(lua_State* lua);

}    // namespace engine::lua
