#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Files.h"

namespace engine::lua {

/// Finds script files. `require "a.b"` and `RunFile("a/b.lua")` ask for "a/b.lua". This class searches folders; derive from it
/// to read scripts from elsewhere.
class ScriptReader {
public:
    virtual ~ScriptReader() = default;

    void AddFolder(Path folder) { folders.push_back(std::move(folder)); }

    /// The file's text, or nothing. The view must stay valid only until the next call.
    virtual std::optional<std::string_view> ReadFile(const std::string& name);
    /// Why a file was not found, for the script error.
    virtual std::string FindFileError(const std::string& name);
    /// The full path of the file, for debuggers. If no folder has it, the name as given.
    virtual std::string FullName(const std::string& name);

private:
    std::vector<Path> folders;
    std::string text;
};

}    // namespace engine::lua
