#include "engine/lua/Struct.h"

#include <bit>
#include <cmath>
#include <cstring>
#include <stdexcept>

#include "engine/lua/Member.h"
#include "engine/lua/Stack.h"

namespace engine::lua {
namespace structs {

// One value of a format.
struct Item {
    char kind;           // 'i' or 'u' for integers, otherwise the letter in the format
    std::size_t size;    // in bytes; 0 for 's' and "c0"
};

class Format {
public:
    explicit Format(std::string_view text) : text(text) {}

    /// The next value, or nothing at the end.
    std::optional<Item> Next() {
        while (!text.empty()) {
            const char letter = text.front();
            text.remove_prefix(1);
            switch (letter) {
                case ' ':
                    break;
                case '<':
                    isBig = false;
                    break;
                case '>':
                    isBig = true;
                    break;
                case '=':
                    isBig = false;
                    break;
                case '!':
                    alignment = ReadNumber(8, 16);
                    break;
                case 'b':
                    return Item{'i', 1};
                case 'B':
                    return Item{'u', 1};
                case 'h':
                    return Item{'i', 2};
                case 'H':
                    return Item{'u', 2};
                case 'l':
                    return Item{'i', 8};
                case 'L':
                case 'T':
                    return Item{'u', 8};
                case 'i':
                    return Item{'i', ReadIntegerSize()};
                case 'I':
                    return Item{'u', ReadIntegerSize()};
                case 'f':
                    return Item{'f', 4};
                case 'd':
                case 'n':
                    return Item{'d', 8};
                case 'x':
                    return Item{'x', 1};
                case 'c':
                    return Item{'c', ReadNumber(1, 1 << 30)};
                case 's':
                    return Item{'s', 0};
                default:
                    throw std::runtime_error(std::string("the format has no letter '") + letter + "'");
            }
        }
        return std::nullopt;
    }

    /// How many bytes to skip at `position` before a value.
    std::size_t Padding(std::size_t position, const Item& item) const {
        if (alignment <= 1 || item.size <= 1 || item.kind == 'c') return 0;
        const std::size_t step = std::min(alignment, item.size);
        return (step - position % step) % step;
    }

    bool isBig = false;

private:
    std::size_t ReadNumber(std::size_t otherwise, std::size_t most) {
        if (text.empty() || text.front() < '0' || text.front() > '9') return otherwise;
        std::size_t number = 0;
        for (; !text.empty() && text.front() >= '0' && text.front() <= '9'; text.remove_prefix(1)) {
            number = number * 10 + static_cast<std::size_t>(text.front() - '0');
            if (number > most) throw std::runtime_error("a size in the format is above " + std::to_string(most));
        }
        return number;
    }

    std::size_t ReadIntegerSize() {
        if (const std::size_t size = ReadNumber(4, 8)) return size;
        throw std::runtime_error("an integer in the format has no bytes");
    }

    std::string_view text;
    std::size_t alignment = 1;
};

void AppendInteger(std::string& bytes, std::uint64_t value, std::size_t size, bool isBig) {
    for (std::size_t i = 0; i < size; ++i) bytes += static_cast<char>(value >> 8 * (isBig ? size - 1 - i : i));
}

std::uint64_t ReadInteger(std::string_view bytes, bool isBig) {
    std::uint64_t value = 0;
    for (std::size_t i = 0; i < bytes.size(); ++i)
        value = value << 8 | static_cast<std::uint8_t>(bytes[isBig ? i : bytes.size() - 1 - i]);
    return value;
}

// Values that do not fit lose their upper bits, as the scripts' protocols expect.
std::uint64_t CheckBits(lua_State* lua, int index) {
    if (lua_isnil(lua, index)) throw ArgumentError(lua, index, "number");
    if (lua_type(lua, index) != LUA_TNUMBER) return static_cast<std::uint64_t>(Stack<std::int64_t>::Check(lua, index));
    const double number = std::trunc(lua_tonumber(lua, index));
    if (!(std::abs(number) < 18446744073709551616.0)) throw ArgumentError(lua, index, "64-bit integer");
    return number < 0 ? std::uint64_t(0) - static_cast<std::uint64_t>(-number) : static_cast<std::uint64_t>(number);
}

int Pack(lua_State* lua) {
    Format format(Stack<std::string_view>::Check(lua, 1));
    std::string bytes;
    int argument = 2;
    while (const auto item = format.Next()) {
        if (item->kind != 'x' && argument > lua_gettop(lua))
            throw std::runtime_error("value " + std::to_string(argument - 1) + " of the format is missing");
        bytes.append(format.Padding(bytes.size(), *item), '\0');
        switch (item->kind) {
            case 'x':
                bytes += '\0';
                break;
            case 'f':
                AppendInteger(bytes, std::bit_cast<std::uint32_t>(Stack<float>::Check(lua, argument++)), 4, format.isBig);
                break;
            case 'd':
                AppendInteger(bytes, std::bit_cast<std::uint64_t>(Stack<double>::Check(lua, argument++)), 8, format.isBig);
                break;
            case 's':
            case 'c': {
                const std::string_view text = Stack<std::string_view>::Check(lua, argument++);
                if (text.size() < item->size) throw std::runtime_error("a text is shorter than the format says");
                bytes += item->size ? text.substr(0, item->size) : text;
                if (item->kind == 's') bytes += '\0';
                break;
            }
            default:
                AppendInteger(bytes, CheckBits(lua, argument++), item->size, format.isBig);
        }
    }
    return PushResult(lua, bytes);
}

int Unpack(lua_State* lua) {
    Format format(Stack<std::string_view>::Check(lua, 1));
    const std::string_view bytes = Stack<std::string_view>::Check(lua, 2);
    std::size_t position = lua_isnoneornil(lua, 3) ? 0 : static_cast<std::size_t>(Stack<int>::Check(lua, 3)) - 1;
    int count = 0;
    const auto take = [&](std::size_t size) {
        if (position > bytes.size() || bytes.size() - position < size) throw std::runtime_error("the text is too short");
        position += size;
        return bytes.substr(position - size, size);
    };
    while (const auto item = format.Next()) {
        if (!lua_checkstack(lua, 4)) throw std::runtime_error("the format has too many values");
        take(format.Padding(position, *item));
        switch (item->kind) {
            case 'x':
                take(1);
                continue;
            case 'f':
                lua_pushnumber(lua, std::bit_cast<float>(static_cast<std::uint32_t>(ReadInteger(take(4), format.isBig))));
                break;
            case 'd':
                lua_pushnumber(lua, std::bit_cast<double>(ReadInteger(take(8), format.isBig)));
                break;
            case 's': {
                const std::size_t end = position > bytes.size() ? bytes.npos : bytes.find('\0', position);
                if (end == bytes.npos) throw std::runtime_error("a text has no end");
                Stack<std::string_view>::Push(lua, take(end - position));
                ++position;
                break;
            }
            case 'c': {
                std::size_t size = item->size;
                if (size == 0) {    // the value before is the length; the text replaces it
                    if (count == 0) throw std::runtime_error("\"c0\" needs a length before it");
                    size = static_cast<std::size_t>(Stack<std::uint32_t>::Check(lua, -1));
                    lua_pop(lua, 1);
                    --count;
                }
                Stack<std::string_view>::Push(lua, take(size));
                break;
            }
            default: {
                const std::uint64_t value = ReadInteger(take(item->size), format.isBig);
                const int unused = 64 - 8 * static_cast<int>(item->size);
                if (item->kind == 'i')
                    lua_pushnumber(lua, static_cast<double>(static_cast<std::int64_t>(value << unused) >> unused));
                else
                    lua_pushnumber(lua, static_cast<double>(value));
            }
        }
        ++count;
    }
    lua_pushinteger(lua, static_cast<lua_Integer>(position) + 1);
    return count + 1;
}

int Size(lua_State* lua) {
    Format format(Stack<std::string_view>::Check(lua, 1));
    std::size_t size = 0;
    while (const auto item = format.Next()) {
        if (item->size == 0) throw std::runtime_error("the size depends on the values");
        size += format.Padding(size, *item) + item->size;
    }
    return PushResult(lua, static_cast<double>(size));
}

template <int (*function)(lua_State*)>
int Gate(lua_State* lua) {
    try {
        return function(lua);
    } catch (const std::exception& exception) {
        const char* format = lua_tostring(lua, 1);
        PushFailure(lua, std::string("struct ") + (format ? format : "without a format"), exception);
    }
    return lua_error(lua);
}

}    // namespace structs

int OpenStruct(lua_State* lua) {
    constexpr luaL_Reg functions[] = {{"pack", structs::Gate<structs::Pack>},
                                      {"unpack", structs::Gate<structs::Unpack>},
                                      {"size", structs::Gate<structs::Size>},
                                      {nullptr, nullptr}};
    luaL_register(lua, "struct", functions);
    return 1;
}

}    // namespace engine::lua
