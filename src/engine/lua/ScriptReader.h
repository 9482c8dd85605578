#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Files.h"

namespace engine::lua {

/// Where scripts come from. `require "a.b"` and `RunFile("a/b.lua")` ask for "a/b.lua". This one looks into folders;
/// derive another to read from elsewhere.
class ScriptReader {
public:
    virtual ~ScriptReader() = default;

    void AddFolder(Path folder) { folders.push_back(std::move(folder)); }

    /// The file's text, or nothing. The view has to hold only until the next call.
    virtual std::optional<std::string_view> ReadFile(const std::string& name);
    /// Why a file was not found, for the script error.
    virtual std::string FindFileError(const std::string& name);
    /// Where debuggers find the file; the name as given when it lies in no folder.
    virtual std::string FullName(const std::string& name);

private:
    std::vector<Path> folders;
    std::string text;
};

}    // namespace engine::lua
