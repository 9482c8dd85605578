#include "assets/delivery/tables/WebGLAssetBundleManifest.h"

#include <algorithm>

#include "assets/delivery/tables/StringPool.h"
#include "core/host/SystemInfos.h"
#include "core/log/WebGLLogs.h"
#include "core/util/WebGLSharedBuffers.h"
#include "engine/base/ByteReader.h"
#include "engine/base/Log.h"

namespace client {

/// State that ends with the game.
struct WebGLAssetBundleManifest::Run {
    std::unordered_map<std::string, AssetBundleItem> abMd5Dic;
    std::unordered_map<std::string, std::shared_ptr<LzmaItem>> abLzmaDic;
    std::unordered_map<std::string, std::vector<std::string>> abDepDic;
};

/// State that outlives a restart.
struct WebGLAssetBundleManifest::Lasting {
    std::vector<LuaAssetBundleItem> luaAbList;
};

WebGLAssetBundleManifest::Run WebGLAssetBundleManifest::run;
WebGLAssetBundleManifest::Lasting WebGLAssetBundleManifest::lasting;
std::unordered_map<std::string, WebGLAssetBundleManifest::AssetBundleItem>& WebGLAssetBundleManifest::abMd5Dic = run.abMd5Dic;
std::vector<WebGLAssetBundleManifest::LuaAssetBundleItem>& WebGLAssetBundleManifest::luaAbList = lasting.luaAbList;

bool WebGLAssetBundleManifest::ReadDataInBuffer(std::string_view section) {
    constexpr std::size_t smallestRecord = 20;
    constexpr std::int32_t largestSharedBundle = 3 * 1024 * 1024;    // larger bundles get a buffer of their own size

    ByteReader reader(section);
    const auto count = reader.Read<std::int32_t>();
    std::unordered_map<std::string, AssetBundleItem> bundles;
    if (count > 0) bundles.reserve(std::min<std::size_t>(count, reader.Remaining() / smallestRecord));
    std::vector<std::pair<std::string, std::vector<std::string>>> dependencies;
    std::int32_t largest = 0;
    while (reader.IsGood() && !reader.IsAtEnd()) {
        std::string name = StringPool::GetString(reader.Read<std::int32_t>());
        AssetBundleItem item;
        item.md5StrId = reader.Read<std::int32_t>();
        item.size = reader.Read<std::int32_t>();
        item.assetCount = reader.Read<std::int32_t>();
        const auto dependencyCount = reader.Read<std::int32_t>();
        if (dependencyCount != 0) {
            if (!reader.HasRoomFor(dependencyCount, sizeof(std::int16_t))) break;
            std::vector<std::string> names(dependencyCount);
            for (std::string& dependency : names) dependency = reader.ReadBytes(reader.Read<std::int16_t>());
            dependencies.emplace_back(name, std::move(names));
        }
        const auto [place, isNew] = bundles.try_emplace(std::move(name), item);
        if (isNew && item.size < largestSharedBundle) largest = std::max(largest, item.size);
        if (!isNew && SystemInfos::GetIsDebugMode())
            WebGLLogs::LogError(
                WebGLLogType::Error_One,
                Format("[WebGLAssetBundleManifest]重复的AssetBundle名字,请检查打包日志 : {0}, {1}", place->first, item.md5StrId));
    }
    if (!reader.IsGood()) return false;

    run.abMd5Dic = std::move(bundles);
    for (auto& [name, names] : dependencies) {
        Log::Error("[WebGLAssetBundleManifest] ReadDataInBuffer，不要使用任何依赖！！，将导致加载性能和内存压力。 {0}, {1}", name,
                   names.size());
        run.abDepDic.try_emplace(name, std::move(names));
    }
    WebGLSharedBuffers::SetBufferSize(BufferSizeType::AssetBundle, largest);
    return true;
}

bool WebGLAssetBundleManifest::ReadLuaDataInBuffer(std::string_view section) {
    ByteReader reader(section);
    reader.Read<std::int32_t>();    // skip the count; the records fill the rest of the section
    std::vector<LuaAssetBundleItem> packs;
    std::int32_t largest = 0, largestDecompressed = 0;
    while (reader.IsGood() && !reader.IsAtEnd()) {
        LuaAssetBundleItem& pack = packs.emplace_back();
        pack.name = StringPool::GetString(reader.Read<std::int32_t>());
        pack.md5 = StringPool::GetString(reader.Read<std::int32_t>());
        pack.size = reader.Read<std::int32_t>();
        pack.assetCount = reader.Read<std::int32_t>();
        pack.decompressSize = reader.Read<std::int32_t>();
        largest = std::max(largest, pack.size);
        largestDecompressed = std::max(largestDecompressed, pack.decompressSize);
    }
    if (!reader.IsGood()) return false;

    lasting.luaAbList = std::move(packs);
    WebGLSharedBuffers::SetBufferSize(BufferSizeType::CompressBr, largest);
    WebGLSharedBuffers::SetBufferSize(BufferSizeType::LuaDecompressBr, largestDecompressed);
    return true;
}

void WebGLAssetBundleManifest::AddLzma(const std::shared_ptr<LzmaItem>& lzmaItem) {
    for (const std::string& name : lzmaItem->abNameList) run.abLzmaDic.try_emplace(name, lzmaItem);
}

void WebGLAssetBundleManifest::Clear() { run = {}; }

std::int32_t WebGLAssetBundleManifest::GetABAssetCount(const std::string& abName) {
    const auto found = run.abMd5Dic.find(abName);
    return found == run.abMd5Dic.end() ? 0 : found->second.assetCount;
}

std::int32_t WebGLAssetBundleManifest::TryGetABSize(const std::string& abName) {
    const auto found = run.abMd5Dic.find(abName);
    return found == run.abMd5Dic.end() ? 0 : found->second.size;
}

bool WebGLAssetBundleManifest::TryGetInfo(const std::string& abName, DownloadInfo& info) {
    info = {};
    if (const auto pack = run.abLzmaDic.find(abName); pack != run.abLzmaDic.end() && pack->second->valid) {
        info = {pack->second->md5, pack->second->size, pack->second->lzmaName};
        return true;
    }
    const auto bundle = run.abMd5Dic.find(abName);
    if (bundle == run.abMd5Dic.end()) return false;
    info = {StringPool::GetString(bundle->second.md5StrId), bundle->second.size, {}};
    return true;
}

const std::vector<std::string>& WebGLAssetBundleManifest::GetABDepList(const std::string& abName) {
    static const std::vector<std::string> none;
    const auto found = run.abDepDic.find(abName);
    return found == run.abDepDic.end() ? none : found->second;
}

const WebGLAssetBundleManifest::LuaAssetBundleItem* WebGLAssetBundleManifest::FindLuaPack(const std::string& name) {
    for (const LuaAssetBundleItem& pack : lasting.luaAbList)
        if (pack.name == name) return &pack;
    return nullptr;
}

}    // namespace client
