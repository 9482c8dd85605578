#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "core/Client.h"

namespace client {

/// A download that carries many bundles at once.
struct LzmaItem {
    std::string lzmaName;
    std::string md5;    // the end of the file's name
    std::int32_t size = 0;
    std::vector<std::string> abNameList;
    bool valid = false;    // until it has been read: then its bundles are fetched one by one
};

/// The bundles that exist on the content server, and where each one is found. Filled from the start-up configuration pack.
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
    /// What to download for a bundle: its own file, or the pack that `lzmaName` names.
    struct DownloadInfo {
        std::string md5;
        std::int32_t size = 0;
        std::string lzmaName;
    };

    /// The section of the bundles. False when it is broken; the tables then stay as they were. So below.
    static bool ReadDataInBuffer(std::string_view section);
    /// The section of the Lua packs.
    static bool ReadLuaDataInBuffer(std::string_view section);
    /// The bundles of a pack are found there from now on; the first pack that lists a bundle keeps it.
    static void AddLzma(const std::shared_ptr<LzmaItem>& lzmaItem);
    static void Clear();

    static bool IsExists(const std::string& abName) { return abMd5Dic.contains(abName); }
    static std::int32_t GetABAssetCount(const std::string& abName);
    static std::int32_t TryGetABSize(const std::string& abName);
    /// False for an unknown bundle.
    static bool TryGetInfo(const std::string& abName, DownloadInfo& info);
    static const std::vector<std::string>& GetABDepList(const std::string& abName);
    /// Null for an unknown pack.
    static const LuaAssetBundleItem* FindLuaPack(const std::string& name);

    static std::unordered_map<std::string, AssetBundleItem>& abMd5Dic;    // every bundle that the client knows
    static std::vector<LuaAssetBundleItem>& luaAbList;

private:
    struct Run;
    static Run run;
    struct Lasting;
    static Lasting lasting;
};

}    // namespace client
