#include "assets/delivery/files/FilesUtility.h"

#include "engine/base/Files.h"

namespace client {

void FilesUtility::InsureDirectory(const std::string& path) {
    if (const Path folder = Path(path).parent_path(); !folder.empty()) std::filesystem::create_directories(folder);
}

bool FilesUtility::IsFileExists(const std::string& filePath) {
    std::error_code error;
    return std::filesystem::is_regular_file(filePath, error);
}

float FilesUtility::GetFileSize(const std::string& filePath, const std::string& unit) {
    std::error_code error;
    const std::uintmax_t size = std::filesystem::file_size(filePath, error);
    if (error) return 0;
    if (unit == "kb") return static_cast<float>(size / 1024);
    return unit == "mb" ? static_cast<float>(size) / 1024 / 1024 : static_cast<float>(size);
}

bool FilesUtility::WriteAllText(const std::string& path, const std::string& contents) { return WriteFile(path, contents); }

}    // namespace client
