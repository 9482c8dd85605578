/*
 * Turns script values into log text. Each registered function passes its whole argument list
 * through FormatPrint, which calls PrintVariable per argument; that method calls itself for the
 * keys and values of tables. The walk leaves the script stack as it found it.
 */
#include "core/lua/LuaLog.h"

#include "engine/base/Log.h"

namespace client {
namespace {

constexpr int deepestTable = 3;

template <LogType type>
int Print(lua_State* lua, const ScriptMember&) {
    Log::Write(type, LuaLog::FormatPrint(lua));
    return 0;
}

}    // namespace

void LuaLog::OpenLibs(lua::State& state) {
    lua::Modules modules(state);
    modules.AddRaw("print_log", Print<LogType::Log>);
    modules.AddRaw("print_warning", Print<LogType::Warning>);
    modules.AddRaw("print_error", Print<LogType::Error>);
    modules.AddRaw("console_error", Print<LogType::Error>);
    modules.AddRaw("c_print", Print<LogType::Log>);
}

std::string LuaLog::FormatPrint(lua_State* lua) {
    std::string text;
    text.reserve(256);
    const int top = lua_gettop(lua);
    for (int i = 1; i <= top; ++i) {
        if (i > 1) text += "    ";
        PrintVariable(lua, i, 0, text);
    }
    return text;
}

// The index must count from the bottom of the stack, because the pushes below would shift one
// counted from the top. The table {5, {true}} can give "{1 = 5, 2 = {1 = true}}".
void LuaLog::PrintVariable(lua_State* lua, int index, int depth, std::string& text) {
    const int type = lua_type(lua, index);
    if (type == LUA_TSTRING || type == LUA_TNUMBER) {
        lua_pushvalue(lua, index);    // `lua_tolstring` changes a number in place, which would break the walk over a table's keys
        std::size_t length = 0;
        const char* characters = lua_tolstring(lua, -1, &length);
        text.append(characters, length);
        lua_pop(lua, 1);
    } else if (type == LUA_TBOOLEAN) {
        text += lua_toboolean(lua, index) ? "true" : "false";
    } else if (type == LUA_TTABLE) {
        // Arguments have depth 0, so depths 0 to 3 are written out. The limit also ends the walk
        // through a table that contains itself.
        if (depth > deepestTable || !lua_checkstack(lua, 8)) {
            text += "{...}";
            return;
        }
        text += "{";
        bool isFirst = true;
        lua_pushnil(lua);
        while (lua_next(lua, index) != 0) {
            const int value = lua_gettop(lua);
            if (!std::exchange(isFirst, false)) text += ", ";
            PrintVariable(lua, value - 1, depth + 1, text);
            text += " = ";
            PrintVariable(lua, value, depth + 1, text);
            // Removes the value but keeps the key, from which lua_next finds the next pair.
            lua_pop(lua, 1);
        }
        text += "}";
    } else if (const void* address = lua_topointer(lua, index)) {
        // Functions, threads and userdata end up here, told apart by address.
        text += Format("{0}:0x{1:X}", lua_typename(lua, type), reinterpret_cast<std::uintptr_t>(address));
    } else {
        text += "nil";
    }
}

}    // namespace client
