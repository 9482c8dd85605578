/*
 * Joins script commands into one shared text, each after a line break, and registers both classes
 * for use by name.
 */
#include "core/lua/LuaConsole.h"

#include "engine/object/Describe.h"

namespace client {
namespace {

// Keeps the text from growing during days of play.
constexpr std::size_t longestConsoleText = 64 * 1024;

}    // namespace

void LuaConsole::Describe() {
    Description<LuaConsole>("LuaConsole").StaticOnly().Static("SendLuaCmdToClient", &SendLuaCmdToClient);
}

void LuaFileWatcher::Describe() { Description<LuaFileWatcher>("LuaFileWatcher").Base<Component>(); }

void LuaConsole::SendLuaCmdToClient(std::string_view command) {
    (szContent += '\n') += command;
    // Cuts from the front: 65,546 bytes lose their first 10, which may split a command.
    if (szContent.size() > longestConsoleText) szContent.erase(0, szContent.size() - longestConsoleText);
}

}    // namespace client
