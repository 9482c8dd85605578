#pragma once

#include <string>

#include "core/Client.h"

namespace client {

/// Plain files on the disk.
class FilesUtility {
public:
    /// Creates the folders for a file.
    static void InsureDirectory(const std::string& path);
    static bool IsFileExists(const std::string& filePath);
    /// In whole "kb", in "mb" with a fraction, otherwise in bytes. 0 for a missing file.
    static float GetFileSize(const std::string& filePath, const std::string& unit);
    static bool WriteAllText(const std::string& path, const std::string& contents);
};

}    // namespace client
