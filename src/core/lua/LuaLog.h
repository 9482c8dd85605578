#pragma once

#include <string>

#include "core/Client.h"
#include "engine/lua/Modules.h"

namespace client {

/// Gives the scripts their log functions: "print_log", "print_warning", "print_error", "console_error" and "c_print".
/// Any values may be passed; tables are written out, four levels deep.
class LuaLog {
public:
    static void OpenLibs(lua::State& state);

    /// All arguments on the stack as text, joined by four spaces.
    static std::string FormatPrint(lua_State* lua);

private:
    static void PrintVariable(lua_State* lua, int index, int depth, std::string& text);
};

}    // namespace client
