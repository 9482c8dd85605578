#include "engine/lua/Integers.h"

#include "engine/base/ParseNumber.h"
#include "engine/lua/Bind.h"

namespace engine::lua {
namespace {

// Reads a number, a decimal text or a box of either kind. Empty for anything else, or if the value does not fit.
template <class T>
std::optional<T> ReadInteger(lua_State* lua, int index) {
    if (const auto* box = static_cast<Int64*>(FindObject(lua, index, TypeOf<Int64>()))) return static_cast<T>(box->value);
    if (const auto* box = static_cast<UInt64*>(FindObject(lua, index, TypeOf<UInt64>()))) return static_cast<T>(box->value);
    if (lua_type(lua, index) == LUA_TNUMBER) {
        const double number = lua_tonumber(lua, index);
        constexpr double end = std::is_signed_v<T> ? 9223372036854775808.0 : 18446744073709551616.0;
        if (!(number >= -end && number < end) || (!std::is_signed_v<T> && number <= -1)) return std::nullopt;
        return static_cast<T>(number);
    }
    if (lua_type(lua, index) == LUA_TSTRING) {
        std::size_t length = 0;
        const char* text = lua_tolstring(lua, index, &length);
        return ParseNumber<T>({text, length});
    }
    return std::nullopt;
}

template <class Box, class T>
void Describe(const char* name) {
    TypeInfo& type = typeInfo<Box>;
    if (!type.Register(name)) return;
    const auto add = [&]<class F>(const char* member, ScriptMember::Kind kind, F function) {
        Call<void, F>::Add(type, member, kind, function);
    };
    using Kind = ScriptMember::Kind;
    // Unsigned arithmetic wraps for both kinds.
    using U = std::uint64_t;
    add("__add", Kind::Operator, [](T a, T b) { return static_cast<T>(U(a) + U(b)); });
    add("__sub", Kind::Operator, [](T a, T b) { return static_cast<T>(U(a) - U(b)); });
    add("__mul", Kind::Operator, [](T a, T b) { return static_cast<T>(U(a) * U(b)); });
    const auto checkDivisor = [](T a, T b) {
        if (b == 0) throw std::domain_error("division by zero");
        return std::is_signed_v<T> && b == static_cast<T>(-1) ? static_cast<T>(U(0) - U(a)) : static_cast<T>(a / b);
    };
    add("__div", Kind::Operator, checkDivisor);
    add("__mod", Kind::Operator, [checkDivisor](T a, T b) { return static_cast<T>(U(a) - U(checkDivisor(a, b)) * U(b)); });
    add("__unm", Kind::Operator, [](T a, T) { return static_cast<T>(U(0) - U(a)); });
    add("__eq", Kind::Operator, [](T a, T b) { return a == b; });
    add("__lt", Kind::Operator, [](T a, T b) { return a < b; });
    add("__le", Kind::Operator, [](T a, T b) { return a <= b; });
    add("__tostring", Kind::Operator, [](T a) { return std::to_string(a); });
    add("ToNumber", Kind::Method, [](T a) { return static_cast<double>(a); });
    add(name, Kind::Constructor, [](T a) { return a; });
    // Combines the two 32-bit halves in which messages carry a 64-bit integer.
    add(name, Kind::Constructor, [](std::uint32_t low, std::uint32_t high) { return static_cast<T>(U(high) << 32 | low); });
}

template <class Box, class T>
void PushBox(lua_State* lua, T value) {
    new (PushRecord(lua, TypeOf<Box>(), sizeof(Box), [](void*) {})) Box{value};
}

template <class T>
T CheckBox(lua_State* lua, int index, const char* expected) {
    if (const std::optional<T> value = ReadInteger<T>(lua, index)) return *value;
    throw ArgumentError(lua, index, expected);
}

}    // namespace

void DescribeIntegers() {
    Describe<Int64, std::int64_t>("LuaInt64");
    Describe<UInt64, std::uint64_t>("LuaUInt64");
}

void Stack<std::int64_t>::Push(lua_State* lua, std::int64_t value) { PushBox<Int64>(lua, value); }
bool Stack<std::int64_t>::Is(lua_State* lua, int index) { return ReadInteger<std::int64_t>(lua, index).has_value(); }
std::int64_t Stack<std::int64_t>::Check(lua_State* lua, int index) {
    return CheckBox<std::int64_t>(lua, index, "64-bit integer");
}
void Stack<std::uint64_t>::Push(lua_State* lua, std::uint64_t value) { PushBox<UInt64>(lua, value); }
bool Stack<std::uint64_t>::Is(lua_State* lua, int index) { return ReadInteger<std::uint64_t>(lua, index).has_value(); }
std::uint64_t Stack<std::uint64_t>::Check(lua_State* lua, int index) {
    return CheckBox<std::uint64_t>(lua, index, "unsigned 64-bit integer");
}

}    // namespace engine::lua
