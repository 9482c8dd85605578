#pragma once

#include <string>
#include <string_view>

#include "core/Client.h"

namespace client {

/// Reads encrypted files of the app package. Most builds have no key: then nothing is encrypted, and the functions that decrypt
/// return an empty text.
class EncryptMgr {
public:
    static void Describe();

    /// The key of the build: byte values such as "17,4,250".
    static std::string& keyText;

    static void InitEncryptKey();
    static std::string CalcEncryptKey(std::string_view key);
    static bool IsEncryptAsset();

    /// The decrypted content of a file.
    static std::string ReadEncryptFile(const std::string& path);
    /// Decrypts a file of the app package into a copy, unless there is one already, and returns the path of the copy.
    static std::string DecryptAgentAssets(const std::string& path);
    /// The name of a file in the app package. Builds keep the original names.
    static std::string GetAliasResPath(const std::string& path) { return path; }

private:
    static std::string ApplyCipher(std::string bytes);

    struct Lasting;
    static Lasting lasting;
};

}    // namespace client
