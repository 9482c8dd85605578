#pragma once

#include <string>

#include "core/Client.h"
#include "engine/bridge/DeviceFacts.h"
#include "engine/lua/State.h"

namespace client {

/// Switches of the script layer, and the folders where tools expect scripts. The client itself reads scripts from packs.
struct LuaConst {
    static inline bool openSocketLibrary = false;    // true once the root has registered "mime.core"
    static constexpr bool& openScriptDebugger = lua::State::usesFullNames;

    static constexpr const char* osDir = "Android";
    static std::string luaDir() { return DeviceFacts::Get().packagePath + "/Game/Lua"; }
    static std::string luaResDir() { return DeviceFacts::Get().dataPath.string() + "/" + osDir + "/Lua"; }
    static std::string debugDir() { return luaResDir() + "/debug/"; }
};

}    // namespace client
