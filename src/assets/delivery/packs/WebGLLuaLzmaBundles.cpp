#include "assets/delivery/packs/WebGLLuaLzmaBundles.h"

#include <algorithm>

#include "assets/delivery/download/WebGLLoadCache.h"
#include "assets/delivery/packs/PackBody.h"
#include "assets/delivery/tables/WebGLAssetBundleManifest.h"
#include "assets/delivery/tables/WebGLLuaConfuse.h"
#include "core/host/WebGLPlatSetting.h"
#include "core/util/MD5.h"
#include "engine/base/ByteReader.h"
#include "engine/base/Clock.h"
#include "engine/base/Text.h"
#include "profiling/WebGLProfiles.h"
#include "profiling/assets/WebGLMemoryProfile.h"
#include "profiling/logs/WebGLLoginLog.h"

namespace client {

std::shared_ptr<LuaLzmaBundle> WebGLLuaLzmaBundles::ReadLzma(const std::string& lzmaName, const std::string& md5,
                                                             const SharedBufferRef& sharedBuffer, const std::string& filePath,
                                                             bool useFixedDecompressSize, bool cacheable) {
    const double startTime = Clock::Seconds();
    PackFile pack{lzmaName, md5, sharedBuffer, filePath};
    const bool hasGoodSize = pack.ReadHeader();
    if (!hasGoodSize || !HasExpectedChecksum(lzmaName, sharedBuffer->Content())) {
        if (hasGoodSize)
            Log::Error("[WebGLLuaLzmaBundles] ReadLzma Fail, MD5不一致， {0}", lzmaName);
        else
            Log::Error("[WebGLLuaLzmaBundles] ReadLzma Fail, 大小不一致， {0}, {1}, {2}", lzmaName, sharedBuffer->length,
                       pack.header.bytesSize);
        WebGLSharedBuffers::Release(sharedBuffer, WebGLSharedBuffers::DestroyType::Delay);
        WebGLLoadCache::DropFile(filePath);
        return nullptr;
    }

    const PackBody body = PackBody::Read(pack, pack.header.useCompress && cacheable, [&](std::int32_t size) {
        const std::string name = "Decompress_" + lzmaName;
        return useFixedDecompressSize || WebGLSharedBuffers::GetBufferSize(BufferSizeType::LuaDecompressBr) < size
                   ? WebGLSharedBuffers::Allocate(size, name)
                   : WebGLSharedBuffers::Allocate(BufferSizeType::LuaDecompressBr, name);
    });
    auto bundle = std::make_shared<LuaLzmaBundle>();
    bundle->name = lzmaName;
    bundle->sharedBuffer = body.buffer;
    if (!body.buffer || !bundle->Open(useFixedDecompressSize)) {
        Log::Error("[WebGLLuaLzmaBundles] ReadLzma Fail, 解压或数据错误， {0}", lzmaName);
        WebGLSharedBuffers::Release(body.buffer, WebGLSharedBuffers::DestroyType::Delay);
        WebGLLoadCache::DropFile(filePath);
        return nullptr;
    }
    if (WebGLLoginLog::IsRecording())
        WebGLLoginLog::LogStep(Format("[WebGLLuaLzmaBundles] ReadLzma，{0},  {1}, Cost: {2}s ", lzmaName, pack.SizesText(),
                                      Clock::Seconds() - startTime));
    if (cacheable) body.OfferToHost(pack);
    return bundle;
}

bool WebGLLuaLzmaBundles::HasExpectedChecksum(const std::string& lzmaName, std::string_view pack) {
    constexpr std::size_t digits = 32;
    // In profile mode, packs contain other scripts under the same names, so their MD5 differs.
    if (!WebGLPlatSetting::Get().isVerifyLuaPacks || WebGLLuaConfuse::isOpenProfile) return true;
    const auto* known = WebGLAssetBundleManifest::FindLuaPack(lzmaName);
    if (!known || known->md5.size() != digits) return true;
    return MD52::GetMD5(pack) == ToLower(known->md5);
}

// Format: length of the table (int32); for each file the length of its name (int32), name, offset (int32), size (int32); then the
// files.
bool LuaLzmaBundle::Open(bool isFixedSize) {
    ByteReader body(sharedBuffer->Content());
    ByteReader table(body.ReadBytes(std::max(0, body.Read<std::int32_t>())));
    headEndPos = static_cast<std::int32_t>(body.Position());
    ByteReader files(body.ReadBytes(static_cast<std::int64_t>(body.Remaining())));
    clearState = isFixedSize ? ClearState::WaitCompaction : ClearState::WaitRelease;
    while (table.IsGood() && !table.IsAtEnd()) {
        std::string luaName(table.ReadBytes(table.Read<std::int32_t>()));
        Header header;
        header.offset = table.Read<std::int32_t>();
        header.size = table.Read<std::int32_t>();
        files.Part(header.offset, header.size);
        if (!headerDic.try_emplace(luaName, header).second) continue;
        luaNames.push_back(std::move(luaName));
        totalSize += header.size;
    }
    return body.IsGood() && table.IsGood() && files.IsGood();
}

std::optional<std::string_view> LuaLzmaBundle::LoadLuaBytes(const std::string& luaName) {
    const auto found = headerDic.find(luaName);
    if (found == headerDic.end()) {
        Log::Error("[WebGLLuaLzmaBundles] LoadLuaBytes Error，{0} 不在{1}包里", luaName, name);
        return std::nullopt;
    }
    Header& header = found->second;
    if (header.loaded || !sharedBuffer) {
        Log::Error("[WebGLLuaLzmaBundles] BigBug！！！重复加载lua文件，{0}", luaName);
        return std::nullopt;
    }
    header.loaded = true;
    costSize += header.size;
    return sharedBuffer->Content().substr(headEndPos + header.offset, header.size);
}

void LuaLzmaBundle::ReleaseLoadedBuffer(DestroyType destroyType) {
    if (clearState != ClearState::WaitRelease) return;
    clearState = ClearState::WaitCompaction;
    CompactBuffer("ReleaseLoadedBuffer", destroyType);
}

void LuaLzmaBundle::TryCompactionBuffer() {
    constexpr std::int64_t tooSmall = 5120;
    if (clearState == ClearState::WaitCompaction && totalSize > tooSmall && costSize * 2 > totalSize)
        CompactBuffer("TryCompactionBuffer", DestroyType::Immediate);
}

void LuaLzmaBundle::CompactBuffer(std::string_view reason, DestroyType destroyType) {
    constexpr std::int32_t kibibyte = 1024, mebibyte = 1024 * kibibyte;
    const SharedBufferRef old = sharedBuffer;
    // Files may share bytes. Copied one by one, they would then need more room than before.
    if (headEndPos + totalSize - costSize > old->length) return;
    const auto newSize = static_cast<std::int32_t>(headEndPos + totalSize - costSize);
    sharedBuffer = WebGLSharedBuffers::Allocate(newSize, "LuaBuffer_" + name);
    char* const target = sharedBuffer->bytes.data();
    old->Content().copy(target, headEndPos);
    totalSize = costSize = 0;
    for (const std::string& luaName : luaNames) {
        Header& header = headerDic[luaName];
        if (header.loaded) continue;
        old->Content().copy(target + headEndPos + totalSize, header.size, headEndPos + header.offset);
        header.offset = static_cast<std::int32_t>(totalSize);
        totalSize += header.size;
    }
    if (WebGLMemoryProfile& profile = WebGLProfiles::GetProfile<WebGLMemoryProfile>(); profile.IsOpen())
        profile.AddMemoryLog(Format("[WebGLLuaLzmaBundles] ClearLoadedBuffer， {0} # {1}:  {2}kb=>{3}kb，内存节省{4}m", reason,
                                    name, old->length / kibibyte, newSize / kibibyte, (old->length - newSize) / mebibyte));
    WebGLSharedBuffers::Release(old, destroyType);
}

void LuaLzmaBundle::Dispose(DestroyType destroyType) {
    clearState = ClearState::Destroy;
    WebGLSharedBuffers::Release(sharedBuffer, destroyType);
    sharedBuffer = nullptr;
}

}    // namespace client
