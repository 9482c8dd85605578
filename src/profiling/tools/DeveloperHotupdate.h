#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "core/Client.h"

namespace client {

/// Loads changed Lua files into the running game on request. It does not watch the files.
///     DeveloperHotupdate::CacheAllFileModifyTime();    // otherwise all files count as changed at first
///     DeveloperHotupdate::StartHotupdate();            // calls the scripts' "ExecuteHotUpdate" for each module: "battle.skill"
class DeveloperHotupdate {
public:
    static void StartHotupdate();
    static void CacheAllFileModifyTime();
    /// Appends the modules whose files have changed since the last call, as "battle/skill".
    static void GetNeedUpdateList(std::vector<std::string>& list);
    /// Appends the full paths of the changed files in and below the folder.
    static void GetAllLuaFiles(const std::string& directory, std::vector<std::string>& list);
    /// Makes modules count as changed next time, because the scripts have not loaded them.
    static void Forget(const std::vector<std::string>& modules, std::size_t first = 0);

    static std::string luaDir();
    static inline std::map<std::string, std::int64_t> fileModifyTimeDic;    // by full path
};

/// Hands all changed modules over in one call of the scripts' "ExecuteQuickRestart": "battle.skill|ui.main|".
class DeveloperQuickRestart {
public:
    static void Restart();
};

}    // namespace client
