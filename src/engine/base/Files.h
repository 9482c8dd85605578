#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

using Path = std::filesystem::path;

/// Returns the whole file, or nothing if it can't be read.
std::optional<std::string> ReadFile(const Path& path);

/// Writes to a temporary file and renames it, so that readers always see the complete old or new file, even after a crash.
/// Creates missing folders. On failure this returns false with the reason in `errno`, and logs nothing.
bool WriteFile(const Path& path, std::string_view content);

/// Joins `folder` with a name from outside. Returns nothing if the name is empty, absolute, or leads out of the folder.
std::optional<Path> PathInside(const Path& folder, std::string_view name);

}    // namespace engine
