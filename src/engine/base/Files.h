#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

using Path = std::filesystem::path;

/// The whole file, or nothing when it can't be read.
std::optional<std::string> ReadFile(const Path& path);

/// Writes to a temporary name and renames, so a reader or the next start sees the old file or the whole new one.
/// Makes missing folders. False when it failed, and `errno` tells why; the log is left to the caller.
bool WriteFile(const Path& path, std::string_view content);

/// `folder` joined with a name from outside. Nothing when the name is empty, absolute, or leaves the folder.
std::optional<Path> PathInside(const Path& folder, std::string_view name);

}    // namespace engine
