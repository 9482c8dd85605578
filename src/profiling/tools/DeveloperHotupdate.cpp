#include "profiling/tools/DeveloperHotupdate.h"

#include <algorithm>
#include <filesystem>

#include "engine/base/Log.h"
#include "engine/base/Stopwatch.h"
#include "root/GameRoot.h"
#include "script/LuaConst.h"

namespace client {
namespace {

constexpr std::string_view extension = ".lua";

std::string WithDots(std::string module) {
    std::replace(module.begin(), module.end(), '/', '.');
    return module;
}

lua::State* RunningState() { return GameRoot::Instance() ? GameRoot::Instance()->GetLuaState() : nullptr; }

}    // namespace

std::string DeveloperHotupdate::luaDir() { return LuaConst::luaDir(); }

void DeveloperHotupdate::GetAllLuaFiles(const std::string& directory, std::vector<std::string>& list) {
    std::error_code error;
    for (std::filesystem::directory_iterator entry(directory, error), end; !error && entry != end; entry.increment(error)) {
        std::error_code unreadable;
        const Path& path = entry->path();
        // Links to folders may form a circle.
        if (entry->is_directory(unreadable)) {
            if (!entry->is_symlink(unreadable)) GetAllLuaFiles(path.string(), list);
            continue;
        }
        if (path.extension() != extension) continue;
        const auto changed = entry->last_write_time(unreadable);
        if (unreadable) continue;
        const std::int64_t time = changed.time_since_epoch().count();
        const auto [known, isNew] = fileModifyTimeDic.try_emplace(path.string(), time);
        if (!isNew && known->second == time) continue;
        known->second = time;
        list.push_back(path.string());
    }
}

void DeveloperHotupdate::GetNeedUpdateList(std::vector<std::string>& list) {
    std::vector<std::string> files;
    const std::string folder = luaDir();
    GetAllLuaFiles(folder, files);
    for (const std::string& file : files) {
        const std::size_t start = folder.size() + 1;
        list.push_back(file.substr(start, file.size() - start - extension.size()));
    }
}

void DeveloperHotupdate::Forget(const std::vector<std::string>& modules, std::size_t first) {
    for (std::size_t i = first; i < modules.size(); ++i)
        fileModifyTimeDic.erase(luaDir() + "/" + modules[i] + std::string(extension));
}

void DeveloperHotupdate::CacheAllFileModifyTime() {
    const Stopwatch watch;
    std::vector<std::string> ignored;
    GetAllLuaFiles(luaDir(), ignored);
    Log::Info("[CacheAllFileModifyTime] cost time:{0}", static_cast<int>(watch.GetSeconds()));
}

void DeveloperHotupdate::StartHotupdate() {
    lua::State* const state = RunningState();
    if (!state) return;
    Log::Info("Start Hotupdate");
    std::vector<std::string> modules;
    GetNeedUpdateList(modules);
    const lua::Function update = modules.empty() ? lua::Function() : state->GetFunction("ExecuteHotUpdate");
    if (!update) {
        Forget(modules);
        Log::Info("Hotupdate Fail");
        return;
    }
    for (std::size_t i = 0; i < modules.size(); ++i) {
        try {
            update.Call(WithDots(modules[i]));
        } catch (...) {
            Forget(modules, i + 1);
            Log::Error("Hotupdate Error");
            throw;
        }
    }
    Log::Info("Hotupdate Succ");
}

void DeveloperQuickRestart::Restart() {
    lua::State* const state = RunningState();
    if (!state) return;
    Log::Info("Start Hotupdate");
    std::vector<std::string> modules;
    DeveloperHotupdate::GetNeedUpdateList(modules);
    const lua::Function restart = state->GetFunction("ExecuteQuickRestart");
    if (!restart) {
        DeveloperHotupdate::Forget(modules);
        Log::Info("QuickRestart Fail");
        return;
    }
    std::string all;
    for (const std::string& module : modules) all += WithDots(module) + "|";
    try {
        restart.Call(all);
    } catch (...) {
        Log::Error("QuickRestart Error");
        throw;
    }
    Log::Info("QuickRestart Succ");
}

}    // namespace client
