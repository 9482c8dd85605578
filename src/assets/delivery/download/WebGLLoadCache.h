#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>

#include "assets/delivery/LoadPriority.h"
#include "engine/base/Files.h"
#include "engine/content/AssetBundle.h"

namespace client {

/// Stores downloads as files and knows the files that came with the app, so that none of them is downloaded again. A bundle's
/// file is valid if it has the expected size; the folder is only scanned when a file can't be written. Names that point outside
/// of the folder count as missing. Files are written on another thread, but can be read as soon as they have been passed to this
/// class.
class WebGLLoadCache {
public:
    using WriteComplete = std::function<void(const Ref<AssetBundle>&, LoadResult)>;

    static void Initialize();
    static bool IsUseCache();
    /// For hosts that store files themselves.
    static void TurnOff();
    /// Loads and stores some of the waiting bundles.
    static void Update();
    /// Drops the waiting bundles without calling back, and waits until all pending files have been written.
    static void Clear();

    static Ref<AssetBundle> TryReadCache(const std::string& bundleName, const std::string& md5, const std::string& extension,
                                         std::int32_t size);
    /// Stores a downloaded bundle and loads it: at once with `isSync`, otherwise in a later `Update`. If the disk can't be
    /// written, the bundle is still loaded, and the log says so once. With `StealLow`, the file is stored but not loaded.
    static void TryWriteCache(const std::string& bundleName, const std::string& md5, const std::string& extension,
                              std::int32_t size, std::string bytes, WriteComplete complete, bool isSync,
                              LoadPriority loadPriority);

    // For other files, by their path below the update URL. Existing files are not overwritten.
    static void TryCacheTextToFile(const std::string& path, const std::string& text);
    /// For packs. Since a pack with a wrong bit often still decodes, its MD5 is stored in "PATH.md5".
    static void TryCacheBytesToFile(const std::string& path, std::string_view bytes);
    /// Whether the bytes read from the file match its MD5. Also true for files of older clients, which have none.
    static bool IsUnchanged(const std::string& path, std::string_view bytes);
    /// Empty if there is no such file.
    static std::string TryGetCacheFilePath(const std::string& path);
    /// Makes room for a file that can't be written, as its older versions may fill the disk after many updates. `failure` is the
    /// `errno` of the attempt. Returns false if there are none, or if the folder is read-only. For any thread.
    static bool RemoveOtherVersions(const Path& file, int failure);
    /// Deletes a damaged file. It is then downloaded again, even if the app package has a copy.
    static void DropFile(const std::string& path);

    /// Adds the files that came with the app.
    static void ReadPackagedFiles();
    static bool IsInPackagedFiles(const std::string& path);
    /// The path of the app's copy of a file, or empty if there is none.
    static std::string GetPackagedAssetPath(const std::string& name);
    static std::string PathToLocalUrl(const std::string& path);

private:
    struct WriteCacheItem;
    static void WriteCache(WriteCacheItem item);
    /// The place for a new file. Empty if the name is not valid or the file already exists.
    static std::optional<Path> FindFreePlace(const std::string& path);

    static constexpr std::int32_t maxWritingCount = 10;
    static constexpr std::size_t maxWritingSize = 3 * 1024 * 1024;

    struct Run;
    static Run run;
    struct Lasting;
    static Lasting lasting;
};

}    // namespace client
