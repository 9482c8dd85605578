#pragma once

#include <set>
#include <string>

#include "core/Client.h"

namespace client {

/// Files that came with the app. Paths count from the root of the package.
class PackagedFiles {
public:
    static void Describe();

    /// Seven-bit text: anything else reads as "?". Empty when there is no such file.
    static std::string ReadAllText(const std::string& filePath);
    /// The list of all files in the package, a path a line; also when the build has enciphered it.
    static std::string ReadFileList();
    static bool Existed(const std::string& filePath);
    /// The package does not change, so a folder is listed once.
    static const std::set<std::string>& GetFilesInDir(const std::string& dir);

private:
    struct Lasting;
    static Lasting lasting;
};

}    // namespace client
