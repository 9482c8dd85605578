#pragma once

#include <set>
#include <string>

#include "core/Client.h"

namespace client {

/// Files that came with the app. Paths are relative to the root of the package.
class PackagedFiles {
public:
    static void Describe();

    /// Reads an ASCII text; other bytes become "?". Empty if there is no such file.
    static std::string ReadAllText(const std::string& filePath);
    /// The list of all files in the package, one path per line. Decrypts it if needed.
    static std::string ReadFileList();
    static bool Existed(const std::string& filePath);
    /// Each folder is read only once, as the package never changes.
    static const std::set<std::string>& GetFilesInDir(const std::string& dir);

private:
    struct Lasting;
    static Lasting lasting;
};

}    // namespace client
