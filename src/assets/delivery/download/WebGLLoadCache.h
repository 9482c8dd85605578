#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>

#include "assets/delivery/LoadPriority.h"
#include "engine/base/Files.h"
#include "engine/content/AssetBundle.h"

namespace client {

/// Keeps downloads as files, and knows those that came with the app: neither is fetched again. A bundle's file is judged by
/// its length when it is asked for; nothing ever walks the folder. Names that would leave the folder count as absent.
/// The disk is written beside the frame; here a file is there from the moment it was handed over.
class WebGLLoadCache {
public:
    using WriteComplete = std::function<void(const Ref<AssetBundle>&, LoadResult)>;

    /// Turns the cache on.
    static void Initialize();
    static bool IsUseCache();
    /// For hosts that keep files themselves.
    static void TurnOff();
    /// Loads and keeps what waits, some bundles at a time.
    static void Update();
    /// Drops the bundles that wait, without a call. What was handed over to the disk is on it by then.
    static void Clear();

    static Ref<AssetBundle> TryReadCache(const std::string& bundleName, const std::string& md5, const std::string& extension,
                                         std::int32_t size);
    /// Keeps a downloaded bundle and loads it; with `isSync` now, else in a later pass. A disk that can't be written costs one
    /// log line, and the bundle is loaded all the same. With `StealLow` the file is written but nothing loaded.
    static void TryWriteCache(const std::string& bundleName, const std::string& md5, const std::string& extension,
                              std::int32_t size, std::string bytes, WriteComplete complete, bool isSync,
                              LoadPriority loadPriority);

    // Other files, by their path below the update URL. Those that are there stay as they are.
    static void TryCacheTextToFile(const std::string& path, const std::string& text);
    /// For packs, which often still decode with a wrong bit: their MD5 is kept beside them, in "PATH.md5".
    static void TryCacheBytesToFile(const std::string& path, std::string_view bytes);
    /// Whether the bytes read from the file are those that were kept. True too for a file of an older client, which has no MD5.
    static bool IsUnchanged(const std::string& path, std::string_view bytes);
    /// Empty when there is no such file.
    static std::string TryGetCacheFilePath(const std::string& path);
    /// The file has turned out to be broken: the next time it is fetched anew, even if the app package holds a copy.
    static void DropFile(const std::string& path);

    /// Adds the list of files that came with the app.
    static void ReadPackagedFiles();
    static bool IsInPackagedFiles(const std::string& path);
    /// The app's copy of a file; empty when it has none.
    static std::string GetPackagedAssetPath(const std::string& name);
    static std::string PathToLocalUrl(const std::string& path);

private:
    struct WriteCacheItem;
    static void WriteCache(WriteCacheItem item);
    /// Where the file would lie; nothing when it must not be written, or is there already.
    static std::optional<Path> FindFreePlace(const std::string& path);

    static constexpr std::int32_t maxWritingCount = 10;
    static constexpr std::size_t maxWritingSize = 3 * 1024 * 1024;

    struct Run;
    static Run run;
    struct Lasting;
    static Lasting lasting;
};

}    // namespace client
