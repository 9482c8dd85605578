/*
 * Fills a new Lua state from the lists in ScriptModules.cpp. The rename hook is set first, before
 * anything is registered. Then `ModulePath` moves from module to module while classes,
 * enumerations and callbacks are added to the one that is open, and the lazy classes come last.
 */
#include "script/LuaBinder.h"

#include "assets/delivery/tables/WebGLLuaConfuse.h"
#include "engine/base/Stopwatch.h"
#include "engine/base/Text.h"
#include "engine/lua/Modules.h"
#include "script/ScriptModules.h"

namespace client {
namespace {

/// Opens and closes modules until the one with a given path is the innermost.
class ModulePath {
public:
    explicit ModulePath(lua::Modules& modules) : modules(modules) {}

    // Keeps the common start of the old and new path open. From `Engine.UI.Slider` to
    // `Engine.EventSystem` it ends two modules and begins one. An empty path closes all, which
    // leaves the root.
    void Open(std::string_view path) {
        const std::vector<std::string> wanted = path.empty() ? std::vector<std::string>() : Split(path, '.');
        std::size_t common = 0;
        while (common < open.size() && common < wanted.size() && open[common] == wanted[common]) ++common;
        for (; open.size() > common; open.pop_back()) modules.End();
        for (; open.size() < wanted.size(); open.push_back(wanted[open.size()])) modules.Begin(wanted[open.size()]);
    }

private:
    lua::Modules& modules;
    std::vector<std::string> open;
};

}    // namespace

void LuaBinder::Bind(lua::State& state) {
    const Stopwatch watch;
    state.GetCore().rename = [](std::string_view name) { return WebGLLuaConfuse::TryGetNewName(std::string(name)); };
    lua::Modules modules(state);
    ModulePath path(modules);
    const auto add = [&](const ScriptModule& module) {
        path.Open(module.path);
        for (const ScriptEntry& entry : ClassesOf(module)) {
            if (entry.enumeration) modules.AddEnum(*entry.enumeration, std::string(entry.name));
            if (entry.type) modules.AddClass(*entry.type, std::string(entry.name));
        }
        for (const ScriptEntry& entry : CallbacksOf(module)) modules.AddCallback(*entry.type, std::string(entry.name));
    };
    for (const ScriptModule& module : ScriptModules()) add(module);
    for (const ScriptModule& module : ScriptValues()) add(module);
    path.Open(LazyClasses().path);
    for (const ScriptEntry& entry : ClassesOf(LazyClasses()))
        modules.AddLazyClass(Format("{0}.{1}", entry.module, entry.name), *entry.type);
    // Ends the modules still open, so that each `Begin` has its `End`.
    path.Open("");
    Log::Info("Script classes registered in {0}", watch.GetSeconds());
}

}    // namespace client
