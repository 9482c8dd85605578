#include "assets/delivery/download/WebGLLoadCache.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <chrono>
#include <cstring>
#include <deque>
#include <map>
#include <set>
#include <unordered_set>

#include "assets/delivery/files/EncryptMgr.h"
#include "assets/delivery/files/PackagedFiles.h"
#include "core/util/MD5.h"
#include "engine/base/FileWriter.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/bridge/DeviceFacts.h"

namespace client {
namespace {

const std::string packagedFolder = "AssetBundle/";

std::atomic<bool> isWriteFailureLogged = false;

constexpr std::size_t versionDigits = 12;    // of the shortest versions, those of the start packs

/// Where the version begins in a file name such as "font_0123456789ab", which may also have an extension. 0 for other files, such
/// as "words_en.txt".
std::size_t FindVersion(const std::string& name) {
    const std::size_t begin = name.rfind('_') + 1;
    const std::size_t end = std::min(name.find_first_not_of("0123456789abcdefABCDEF", begin), name.size());
    return end - begin >= versionDigits ? begin : 0;
}

/// The names in a folder. Listing a large one takes longer than a download, so each list is used for up to a minute.
const std::set<std::string>& ListFolder(const Path& folder) {
    thread_local std::map<Path, std::set<std::string>> lists;
    thread_local std::chrono::steady_clock::time_point end;
    if (const auto now = std::chrono::steady_clock::now(); now >= end) {
        lists.clear();
        end = now + std::chrono::minutes(1);
    }
    const auto [list, isNew] = lists.try_emplace(folder);
    std::error_code error;
    if (isNew)
        for (std::filesystem::directory_iterator next(folder, error), last; next != last; next.increment(error))
            list->second.insert(next->path().filename().string());
    return list->second;
}

bool OnWriteFailure(const Path& path, int error) {
    if (WebGLLoadCache::RemoveOtherVersions(path, error)) return true;
    // A full or read-only disk affects all files, so log it only once.
    if (!isWriteFailureLogged.exchange(true))
        Log::Error("数据写入本地失败,path:{0} error:{1}", path.string(), std::strerror(error));
    return false;
}

Path DigestOf(const Path& file) { return file.native() + ".md5"; }

/// Its thread starts with the first use and ends with the process.
FileWriter& Writer() {
    static FileWriter writer(OnWriteFailure);
    return writer;
}

}    // namespace

struct WebGLLoadCache::WriteCacheItem {
    std::optional<Path> path;
    std::string bytes;
    WriteComplete writeComplete;
    LoadPriority loadPriority;
};

/// State that ends with the game.
struct WebGLLoadCache::Run {
    std::deque<WriteCacheItem> waitCacheQueue;
    std::unordered_set<std::string> packagedAssetsSet;
    std::unordered_set<std::string> outdatedFiles;    // files of a wrong size; the next download replaces them
    std::unordered_set<std::string> brokenFiles;      // damaged files that could not be deleted
};

/// State that outlives a restart.
struct WebGLLoadCache::Lasting {
    Path cacheRootDir;
    Path packagedAssetsDir;
    bool isUseCache = false;
    std::size_t largestFileSize = 8 * 1024 * 1024;    // each bundle that exceeds it is logged for authors, and raises it
};

WebGLLoadCache::Run WebGLLoadCache::run;
WebGLLoadCache::Lasting WebGLLoadCache::lasting;

void WebGLLoadCache::Initialize() {
    lasting.isUseCache = true;
    isWriteFailureLogged = false;
    lasting.cacheRootDir = DeviceFacts::Get().dataPath;
    lasting.packagedAssetsDir = DeviceFacts::Get().packagePath;
    ReadPackagedFiles();
}

bool WebGLLoadCache::IsUseCache() { return lasting.isUseCache; }
void WebGLLoadCache::TurnOff() { lasting.isUseCache = false; }
bool WebGLLoadCache::IsInPackagedFiles(const std::string& path) {
    return lasting.isUseCache && run.packagedAssetsSet.contains(path);
}

void WebGLLoadCache::ReadPackagedFiles() {
    for (std::string& path : Split(PackagedFiles::ReadFileList(), '\n'))
        if (!path.empty()) run.packagedAssetsSet.insert(std::move(path));
}

std::string WebGLLoadCache::GetPackagedAssetPath(const std::string& name) {
    std::string path = packagedFolder + name;
    if (EncryptMgr::IsEncryptAsset()) path = EncryptMgr::GetAliasResPath(path);
    if (!IsInPackagedFiles(path)) return {};
    const std::optional<Path> file = PathInside(lasting.packagedAssetsDir, path);
    if (!file) return {};
    return EncryptMgr::IsEncryptAsset() ? EncryptMgr::DecryptAgentAssets(file->string()) : file->string();
}

std::string WebGLLoadCache::PathToLocalUrl(const std::string& path) {
    return path.find("file://") != std::string::npos ? path : "jar:file://" + path;
}

Ref<AssetBundle> WebGLLoadCache::TryReadCache(const std::string& bundleName, const std::string& md5, const std::string& extension,
                                              std::int32_t size) {
    const std::string name = bundleName + "_" + md5 + extension;
    std::error_code error;
    if (const std::optional<Path> file = PathInside(lasting.cacheRootDir, name)) {
        const FileWriter::Bytes waiting = Writer().Find(*file);
        const std::uintmax_t found = waiting ? waiting->size() : std::filesystem::file_size(*file, error);
        if (!error && found == static_cast<std::uintmax_t>(size)) {
            if (Ref<AssetBundle> bundle = waiting ? AssetBundle::LoadFromMemory(waiting) : AssetBundle::LoadFromFile(*file))
                return bundle;
            Writer().Delete(*file);    // right size, but damaged
        } else if (!error) {
            run.outdatedFiles.insert(file->native());
        }
    }
    const std::string packaged = GetPackagedAssetPath(name);
    return packaged.empty() ? nullptr : AssetBundle::LoadFromFile(packaged);
}

void WebGLLoadCache::TryWriteCache(const std::string& bundleName, const std::string& md5, const std::string& extension,
                                   std::int32_t size, std::string bytes, WriteComplete complete, bool isSync,
                                   LoadPriority loadPriority) {
    if (bytes.size() != static_cast<std::size_t>(size)) {
        Log::Error("[WebGLLoadCache] TryWriteCache 失败, 大小不一致, {0} {1} {2} {3}", bundleName, md5, bytes.size(), size);
        complete(nullptr, LoadResult::ErrorFile);
        return;
    }
    WriteCacheItem item{PathInside(lasting.cacheRootDir, bundleName + "_" + md5 + extension), std::move(bytes),
                        std::move(complete), loadPriority};
    if (isSync)
        WriteCache(std::move(item));
    else
        run.waitCacheQueue.push_back(std::move(item));
}

void WebGLLoadCache::WriteCache(WriteCacheItem item) {
    if (item.path && run.outdatedFiles.erase(item.path->native()) > 0)
        Log::Error("[WebGLLoadCache] WriteCache BigBugg!!! Write File Repeat {0}", item.path->string());
    if (item.path && item.bytes.size() > lasting.largestFileSize) {
        lasting.largestFileSize = item.bytes.size();
        Log::Error("[WebGLLOadCache] WriteCache, file over big!!!! {0}  {1}", item.path->string(), lasting.largestFileSize);
    }
    // Only the file is needed. Write it at once, because the caller looks for it next.
    if (item.path && item.loadPriority == LoadPriority::StealLow && WriteFile(*item.path, item.bytes)) {
        item.writeComplete(nullptr, LoadResult::Succ);
        return;
    }
    const auto bytes = std::make_shared<const std::string>(std::move(item.bytes));
    const Ref<AssetBundle> bundle = AssetBundle::LoadFromMemory(bytes);
    if (bundle && item.path) Writer().Write(*item.path, bytes);
    item.writeComplete(bundle, bundle ? LoadResult::Succ : LoadResult::ErrorFile);
}

void WebGLLoadCache::Update() {
    std::size_t written = 0;
    for (auto count = std::min<std::size_t>(run.waitCacheQueue.size(), maxWritingCount); count > 0 && written < maxWritingSize;
         --count) {
        if (run.waitCacheQueue.empty()) return;    // a callback has cleared it
        WriteCacheItem item = std::move(run.waitCacheQueue.front());
        run.waitCacheQueue.pop_front();
        written += item.bytes.size();
        WriteCache(std::move(item));
    }
}

void WebGLLoadCache::Clear() {
    run = {};
    Writer().Flush();
}

std::optional<Path> WebGLLoadCache::FindFreePlace(const std::string& path) {
    // Such a path is a URL with a query, which is not a file.
    constexpr std::string_view invalidCharacters = "<>:\"|?*\\";
    const bool isValid = std::none_of(path.begin(), path.end(), [&](char c) {
        return static_cast<unsigned char>(c) < ' ' || invalidCharacters.find(c) != std::string_view::npos;
    });
    std::error_code error;
    const std::optional<Path> file = lasting.isUseCache && isValid ? PathInside(lasting.cacheRootDir, path) : std::nullopt;
    return file && !Writer().Find(*file) && !std::filesystem::exists(*file, error) ? file : std::nullopt;
}

void WebGLLoadCache::TryCacheTextToFile(const std::string& path, const std::string& text) {
    if (const std::optional<Path> file = FindFreePlace(path)) Writer().Write(*file, std::make_shared<const std::string>(text));
}

void WebGLLoadCache::TryCacheBytesToFile(const std::string& path, std::string_view bytes) {
    const std::optional<Path> file = FindFreePlace(path);
    if (!file) return;
    // In this order, so that a process killed in between leaves no pack without its MD5.
    Writer().Write(DigestOf(*file), std::make_shared<const std::string>(MD52::GetMD5(bytes)));
    Writer().Write(*file, std::make_shared<const std::string>(bytes));
}

bool WebGLLoadCache::IsUnchanged(const std::string& path, std::string_view bytes) {
    const std::optional<Path> file = PathInside(lasting.cacheRootDir, path);
    const std::optional<std::string> digest = file ? ReadFile(DigestOf(*file)) : std::nullopt;
    return !digest || *digest == MD52::GetMD5(bytes);
}

std::string WebGLLoadCache::TryGetCacheFilePath(const std::string& path) {
    std::error_code error;
    const std::optional<Path> file = PathInside(lasting.cacheRootDir, path);
    if (file && Writer().Find(*file)) Writer().Flush();    // the caller opens it by its path
    return file && !run.brokenFiles.contains(path) && std::filesystem::is_regular_file(*file, error) ? file->string()
                                                                                                     : std::string();
}

bool WebGLLoadCache::RemoveOtherVersions(const Path& file, int failure) {
    // More room does not help in a read-only folder.
    if (failure == EROFS || failure == EACCES) return false;
    const std::string name = file.filename().string();
    const std::size_t version = FindVersion(name);
    if (version == 0) return false;
    const std::string beginning = name.substr(0, version), kept = name.substr(0, version + versionDigits);
    const std::set<std::string>& names = ListFolder(file.parent_path());
    bool isRemoved = false;
    std::error_code error;
    for (auto other = names.lower_bound(beginning); other != names.end() && other->starts_with(beginning); ++other)
        if (!other->starts_with(kept) && FindVersion(*other) == version)
            isRemoved |= std::filesystem::remove(file.parent_path() / *other, error);
    return isRemoved;
}

void WebGLLoadCache::DropFile(const std::string& path) {
    if (const std::optional<Path> file = PathInside(lasting.cacheRootDir, path)) {
        if (Writer().Delete(*file))
            Writer().Delete(DigestOf(*file));
        else
            run.brokenFiles.insert(path);
    }
    run.packagedAssetsSet.erase(packagedFolder + path);
}

}    // namespace client
