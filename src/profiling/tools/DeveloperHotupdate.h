#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "core/Client.h"

namespace client {

/// Takes changed Lua files into the running game, when it is asked to: nothing watches them.
///     DeveloperHotupdate::CacheAllFileModifyTime();    // else everything counts as changed the first time
///     DeveloperHotupdate::StartHotupdate();            // "ExecuteHotUpdate" of the scripts gets each module: "battle.skill"
class DeveloperHotupdate {
public:
    static void StartHotupdate();
    static void CacheAllFileModifyTime();
    /// Appends the modules whose files have changed since the last look, as "battle/skill".
    static void GetNeedUpdateList(std::vector<std::string>& list);
    /// Appends the full paths of the changed files in and below the folder.
    static void GetAllLuaFiles(const std::string& directory, std::vector<std::string>& list);
    /// Modules that nobody took count as changed the next time again.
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
