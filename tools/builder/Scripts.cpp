#include "Scripts.h"

#include <lua.hpp>

#include "engine/base/Text.h"

namespace builder {
namespace {

void CheckEncoding(const Path& file, std::string_view script) {
    int line = 1;
    for (std::size_t i = 0; i < script.size();) {
        const std::size_t begin = i;
        if (script[i] == '\n') ++line;
        // An invalid byte is read as U+FFFD, which would itself take three bytes.
        if (engine::NextCharacter(script, i) == 0xFFFD && i == begin + 1)
            throw std::runtime_error(file.generic_string() + ":" + std::to_string(line) + ": is not UTF-8 text");
    }
}

void CheckSyntax(const Path& file, const std::string& script) {
    const std::unique_ptr<lua_State, void (*)(lua_State*)> lua(luaL_newstate(), lua_close);
    // A number like 1LL opens the library `ffi`, and the interpreter does not keep all its tables from being collected.
    lua_gc(lua.get(), LUA_GCSTOP, 0);
    // The name makes the message begin with the file and its line.
    if (luaL_loadbuffer(lua.get(), script.data(), script.size(), ("@" + file.generic_string()).c_str()) != 0)
        throw std::runtime_error(lua_tostring(lua.get(), -1));
}

void AddScripts(const Path& folder, std::vector<PackedFile>& scripts, std::set<std::string>& known) {
    for (const Path& file : ListFolder(folder)) {
        if (std::filesystem::is_directory(file)) {
            AddScripts(file, scripts, known);
        } else if (EndingOf(file) == ".lua") {
            const std::string name = engine::ToLower(file.stem().string());
            if (name.find('.') != name.npos) throw SourceError(file, "a script's name has no dot");
            if (!known.insert(name).second)
                throw SourceError(file, "there is another script of this name; folders make no difference");
            scripts.push_back({name, ReadSource(file)});
            CheckEncoding(file, scripts.back().content);
            CheckSyntax(file, scripts.back().content);
        }
    }
}

}    // namespace

std::vector<PackedFile> ReadScripts(const Path& folder, std::set<std::string>& known) {
    std::vector<PackedFile> scripts;
    AddScripts(folder, scripts, known);
    return scripts;
}

}    // namespace builder
