#include "assets/delivery/files/EncryptMgr.h"

#include <charconv>

#include "engine/base/Files.h"
#include "engine/base/Text.h"
#include "engine/bridge/DeviceFacts.h"
#include "engine/object/Describe.h"

namespace client {

/// State that outlives a restart.
struct EncryptMgr::Lasting {
    std::string keyText, encryptKey;
};

EncryptMgr::Lasting EncryptMgr::lasting;
std::string& EncryptMgr::keyText = lasting.keyText;

void EncryptMgr::Describe() {
    Description<EncryptMgr>("EncryptMgr")
        .StaticOnly()
        .Static("InitEncryptKey", InitEncryptKey)
        .Static("IsEncryptAsset", IsEncryptAsset)
        .Static("ReadEncryptFile", ReadEncryptFile)
        .Static("DecryptAgentAssets", DecryptAgentAssets)
        .Static("GetAliasResPath", GetAliasResPath);
}

void EncryptMgr::InitEncryptKey() { lasting.encryptKey = CalcEncryptKey(lasting.keyText); }

bool EncryptMgr::IsEncryptAsset() { return !lasting.encryptKey.empty(); }

std::string EncryptMgr::CalcEncryptKey(std::string_view key) {
    std::string bytes;
    for (const std::string& part : Split(key, ',')) {
        std::uint8_t value = 0;
        if (std::from_chars(part.data(), part.data() + part.size(), value).ec == std::errc()) bytes += static_cast<char>(value);
    }
    return bytes;
}

std::string EncryptMgr::ApplyCipher(std::string bytes) {
    for (std::size_t i = 0; i < bytes.size(); ++i) bytes[i] ^= lasting.encryptKey[i % lasting.encryptKey.size()];
    return bytes;
}

std::string EncryptMgr::ReadEncryptFile(const std::string& path) {
    if (!IsEncryptAsset()) return {};
    std::optional<std::string> bytes = ReadFile(path);
    return bytes ? ApplyCipher(std::move(*bytes)) : std::string();
}

std::string EncryptMgr::DecryptAgentAssets(const std::string& path) {
    const std::string package = DeviceFacts::Get().packagePath + "/";
    if (!IsEncryptAsset() || !path.starts_with(package)) return {};
    const std::optional<Path> target = PathInside(DeviceFacts::Get().dataPath / "AgentAssets", path.substr(package.size()));
    if (!target) return {};
    std::error_code error;
    if (std::filesystem::exists(*target, error)) return target->string();
    std::optional<std::string> bytes = ReadFile(path);
    return bytes && WriteFile(*target, ApplyCipher(std::move(*bytes))) ? target->string() : std::string();
}

}    // namespace client
