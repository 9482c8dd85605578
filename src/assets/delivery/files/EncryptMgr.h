#pragma once

#include <string>
#include <string_view>

#include "core/Client.h"

namespace client {

/// Reads files of the app package that the build has enciphered. Usual builds have no key: then nothing is enciphered, and
/// what answers a text or path here answers an empty one.
class EncryptMgr {
public:
    static void Describe();

    /// The key of the build: byte values such as "17,4,250".
    static std::string& keyText;

    static void InitEncryptKey();
    static std::string CalcEncryptKey(std::string_view key);
    static bool IsEncryptAsset();

    /// The plain content of an enciphered file.
    static std::string ReadEncryptFile(const std::string& path);
    /// The path of a plain copy of a file of the app package. It is made once.
    static std::string DecryptAgentAssets(const std::string& path);
    /// The name under which a file of the app package was stored; builds keep the names.
    static std::string GetAliasResPath(const std::string& path) { return path; }

private:
    static std::string ApplyCipher(std::string bytes);

    struct Lasting;
    static Lasting lasting;
};

}    // namespace client
