#pragma once

#include <string>
#include <string_view>

#include "core/Client.h"
#include "engine/object/Component.h"

namespace client {

/// Keeps the last commands that the scripts sent to the client's console.
class LuaConsole {
public:
    static void Describe();

    static void SendLuaCmdToClient(std::string_view command);
    static inline std::string szContent = "Lua";
};

/// Exists on templates made for the content editor. Does nothing here.
class LuaFileWatcher final : public Component {
public:
    static void Describe();
};

}    // namespace client
