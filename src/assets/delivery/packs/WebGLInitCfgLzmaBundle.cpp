#include "assets/delivery/packs/WebGLInitCfgLzmaBundle.h"

#include <algorithm>

#include "assets/delivery/ahead/WebGLStealDownload.h"
#include "assets/delivery/ahead/WebGLStealLoad.h"
#include "assets/delivery/download/WebGLLoadCache.h"
#include "assets/delivery/packs/PackBody.h"
#include "assets/delivery/packs/WebGLLzmaBundles.h"
#include "assets/delivery/tables/StringPool.h"
#include "assets/delivery/tables/WebGLAssetBundleManifest.h"
#include "assets/delivery/tables/WebGLDatabase.h"
#include "assets/delivery/tables/WebGLLuaConfuse.h"
#include "assets/pools/images/WebGLAliasAtlas.h"
#include "assets/pools/materials/MaterialDatas.h"
#include "engine/base/ByteReader.h"
#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "profiling/logs/WebGLLoginLog.h"
#include "scene/data/RSceneLogicDatas.h"

namespace client {

bool WebGLInitCfgLzmaBundle::ReadLzma(const std::string& lzmaName, const std::string& md5, const SharedBufferRef& sharedBuffer,
                                      const std::string& filePath) {
    const double startTime = Clock::Seconds();
    PackFile pack{lzmaName, md5, sharedBuffer, filePath};
    bool isGood = pack.ReadHeader();
    if (!isGood) {
        Log::Error("[WebGLInitCfgLzmaBundle] ReadLzma Fail, 大小不一致， {0}, {1}", sharedBuffer->length, pack.header.bytesSize);
        WebGLSharedBuffers::Release(sharedBuffer, WebGLSharedBuffers::DestroyType::Delay);
    } else {
        const PackBody body = PackBody::Read(pack, pack.header.useCompress, [](std::int32_t size) {
            return WebGLSharedBuffers::Allocate(size, "InItCfgDecompress");
        });
        const double readTime = Clock::Seconds();
        if (WebGLLoginLog::IsRecording())
            WebGLLoginLog::LogStep(
                Format("[WebGLInitCfgLzmaBundle] ReadLzma，{0}, Cost: {1}s ", pack.SizesText(), readTime - startTime));
        isGood = body.buffer && ReadCfg(body.buffer->Content());
        if (WebGLLoginLog::IsRecording())
            WebGLLoginLog::LogStep(
                Format("[WebGLInitCfgLzmaBundle] ReadLzma，反序列化读取数据：Cost: {0}s ", Clock::Seconds() - readTime));
        if (isGood)
            body.OfferToHost(pack);
        else
            Log::Error("[WebGLInitCfgLzmaBundle] ReadLzma Fail, 解压或数据错误， {0}", lzmaName);
        WebGLSharedBuffers::Release(body.buffer, WebGLSharedBuffers::DestroyType::Immediate);
    }
    if (!isGood) WebGLLoadCache::DropFile(filePath);
    return isGood;
}

bool WebGLInitCfgLzmaBundle::ReadCfg(std::string_view body) {
    // Indexed by `SerializeID`. The string pool must be first, because the other sections refer to its texts by id.
    using ReadSection = bool (*)(std::string_view section);
    constexpr ReadSection readers[static_cast<std::size_t>(SerializeID::Max)] = {
        StringPool::ReadDataInBuffer,
        WebGLAssetBundleManifest::ReadDataInBuffer,
        WebGLAssetBundleManifest::ReadLuaDataInBuffer,
        WebGLLzmaBundles::ReadLzmaInfoInBuffer,
        WebGLDatabase::ReadDataInBuffer,
        [](std::string_view section) { return WebGLStealDownload::ReadDataInBuffer(section, 0); },
        [](std::string_view section) { return WebGLStealDownload::ReadDataInBuffer(section, 1); },
        WebGLLuaConfuse::ReadDataInBuffer,
        WebGLAliasAtlas::ReadDataInBuffer,
        [](std::string_view section) { return WebGLStealLoad::ReadDataInBuffer(section, 0); },
        [](std::string_view section) { return WebGLStealLoad::ReadDataInBuffer(section, 1); },
        WebGLLzmaBundles::ReadUILodLzmaInfoInBuffer,
        MaterialDatas::ReadDataInBuffer,
        [](std::string_view section) { return RSceneLogicDatas::ReadDataInBuffer(section), true; },
    };

    ByteReader table(body);
    const auto headCount = table.Read<std::int32_t>();
    if (headCount != static_cast<std::int32_t>(SerializeID::Max))
        Log::Error("[WebGLUnCompressCfg] ReadCfg, Error!, headCount数量不对，{0}", headCount);
    if (headCount <= 0 || !table.HasRoomFor(headCount, 8)) return false;
    WebGLAssetBundleManifest::Clear();    // it keeps the first record of a name, which could be from a damaged pack read before
    ByteReader content(body.substr(table.Position() + std::size_t{8} * headCount));
    for (std::int32_t i = 0; i < std::min(headCount, static_cast<std::int32_t>(SerializeID::Max)); ++i) {
        const auto offset = table.Read<std::int32_t>();
        const auto size = table.Read<std::int32_t>();
        const std::string_view section = content.Part(offset, size);
        if (content.IsGood() && (!readers[i] || readers[i](section))) continue;
        Log::Error("[WebGLInitCfgLzmaBundle] ReadCfg, 第{0}段数据错误", i);
        return false;
    }
    return true;
}

}    // namespace client
