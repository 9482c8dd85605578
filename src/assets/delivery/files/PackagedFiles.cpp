#include "assets/delivery/files/PackagedFiles.h"

#include <unordered_map>

#include "assets/delivery/files/EncryptMgr.h"
#include "engine/bridge/DeviceFacts.h"
#include "engine/object/Describe.h"

namespace client {
namespace {

/// Empty if there is no package or the path points outside of it.
std::optional<Path> FindInPackage(const std::string& path) {
    const Path package = DeviceFacts::Get().packagePath;
    if (package.empty()) return std::nullopt;
    return path.empty() ? package : PathInside(package, path);
}

}    // namespace

/// State that outlives a restart.
struct PackagedFiles::Lasting {
    std::unordered_map<std::string, std::set<std::string>> folderLookup;
};

PackagedFiles::Lasting PackagedFiles::lasting;

void PackagedFiles::Describe() {
    Description<PackagedFiles>("PackagedFiles").StaticOnly().Static("ReadAllText", ReadAllText).Static("Existed", Existed);
}

std::string PackagedFiles::ReadAllText(const std::string& filePath) {
    const std::optional<Path> file = FindInPackage(filePath);
    std::string text = file ? ReadFile(*file).value_or("") : "";
    for (char& c : text)
        if (static_cast<unsigned char>(c) > 127) c = '?';
    return text;
}

std::string PackagedFiles::ReadFileList() {
    constexpr const char* name = "file_list.txt";
    if (!EncryptMgr::IsEncryptAsset()) return ReadAllText(name);
    return EncryptMgr::ReadEncryptFile(EncryptMgr::GetAliasResPath(Path(DeviceFacts::Get().packagePath) / name));
}

bool PackagedFiles::Existed(const std::string& filePath) {
    const Path path(filePath);
    return GetFilesInDir(path.parent_path().string()).contains(path.filename().string());
}

const std::set<std::string>& PackagedFiles::GetFilesInDir(const std::string& dir) {
    const auto [place, isNew] = lasting.folderLookup.try_emplace(dir);
    const std::optional<Path> folder = isNew ? FindInPackage(dir) : std::nullopt;
    if (folder) {
        std::error_code error;
        for (const auto& entry : std::filesystem::directory_iterator(*folder, error))
            place->second.insert(entry.path().filename().string());
    }
    return place->second;
}

}    // namespace client
