#include "engine/lua/ScriptReader.h"

namespace engine::lua {

std::optional<std::string_view> ScriptReader::ReadFile(const std::string& name) {
    for (const Path& folder : folders) {
        const std::optional<Path> path = PathInside(folder, name);
        if (!path) continue;
        if (std::optional<std::string> read = engine::ReadFile(*path)) {
            text = std::move(*read);
            return text;
        }
    }
    return std::nullopt;
}

std::string ScriptReader::FindFileError(const std::string& name) {
    std::string error = "\n\tno script file '" + name + "'";
    for (const Path& folder : folders) error += "\n\tin '" + folder.string() + "'";
    return error;
}

std::string ScriptReader::FullName(const std::string& name) {
    for (const Path& folder : folders)
        if (const std::optional<Path> path = PathInside(folder, name); path && std::filesystem::exists(*path))
            return std::filesystem::absolute(*path).string();
    return name;
}

}    // namespace engine::lua
