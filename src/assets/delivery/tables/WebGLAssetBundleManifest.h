#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "core/Client.h"

namespace client {

/// A pack: one download that contains many bundles.
struct LzmaItem {
    std::string lzmaName;
    std::string md5;    // the last part of the file name
    std::int32_t size = 0;
    std::vector<std::string> abNameList;
    bool valid = false;    // true until the pack has been read; then its bundles are downloaded one by one
};

/// The bundles on the content server, and the file that contains each. Filled from the start-up configuration pack.
class WebGLAssetBundleManifest {
public:
    struct AssetBundleItem {
        std::int32_t md5StrId = 0;
        std::int32_t size = 0;
        std::int32_t assetCount = 0;
    };
    struct LuaAssetBundleItem {
        std::string name;
        std::string md5;
        std::int32_t size = 0;
        std::int32_t assetCount = 0;
        std::int32_t decompressSize = 0;
    };
    /// The file to download for a bundle: its own, or the pack `lzmaName`.
    struct DownloadInfo {
        std::string md5;
        std::int32_t size = 0;
        std::string lzmaName;
    };

    /// Reads the section of bundles. Returns false if it is damaged; the table then stays unchanged.
    static bool ReadDataInBuffer(std::string_view section);
    /// Reads the section of Lua packs in the same way.
    static bool ReadLuaDataInBuffer(std::string_view section);
    /// From now on, the pack's bundles are loaded from it. If several packs contain a bundle, the first one is used.
    static void AddLzma(const std::shared_ptr<LzmaItem>& lzmaItem);
    static void Clear();

    static bool IsExists(const std::string& abName) { return abMd5Dic.contains(abName); }
    static std::int32_t GetABAssetCount(const std::string& abName);
    static std::int32_t TryGetABSize(const std::string& abName);
    /// Returns false for an unknown bundle.
    static bool TryGetInfo(const std::string& abName, DownloadInfo& info);
    static const std::vector<std::string>& GetABDepList(const std::string& abName);
    /// Null for an unknown pack.
    static const LuaAssetBundleItem* FindLuaPack(const std::string& name);

    static std::unordered_map<std::string, AssetBundleItem>& abMd5Dic;    // all known bundles
    static std::vector<LuaAssetBundleItem>& luaAbList;

private:
    struct Run;
    static Run run;
    struct Lasting;
    static Lasting lasting;
};

}    // namespace client
