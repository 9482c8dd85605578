#pragma once

#include <string>
#include <string_view>

#include "engine/base/Files.h"

namespace engine {

/// Small values that outlive the program: whole numbers, fractions and texts under names of any kind.
///     StoredSettings::SetInt("volume", 7);
///     StoredSettings::Save();    // the program does it too when it pauses or quits
/// When it is read as another type, a value counts as missing. A damaged file costs only the entries that are damaged.
/// Main thread only.
class StoredSettings {
public:
    /// Reads the file, to which `Save` then writes. Without a file, the values are lost when the program ends.
    static void Open(const Path& file);
    /// Writes what has changed since the last call. What other clients have saved to the same file stays there, but only the next
    /// `Open` reads it. On an error, the old file stays as it is.
    static void Save();

    static int GetInt(std::string_view name, int otherwise = 0);
    static float GetFloat(std::string_view name, float otherwise = 0);
    static std::string GetString(std::string_view name, std::string_view otherwise = {});
    static void SetInt(std::string_view name, int value);
    static void SetFloat(std::string_view name, float value);
    static void SetString(std::string_view name, std::string_view value);
    static bool Has(std::string_view name);
    static void Delete(std::string_view name);
    static void DeleteAll();
};

}    // namespace engine
