#include "assets/delivery/packs/PackBody.h"

#include "assets/delivery/IWebGLLoad.h"
#include "assets/delivery/download/WebGLLoadUtility.h"

namespace client {

bool PackFile::ReadHeader() {
    return MemoryStreamUtility::TryReadLzmaHeader(buffer->Content(), header) && header.bytesSize == buffer->length;
}

std::string PackFile::SizesText() const {
    constexpr float mebibyte = 1024 * 1024;
    return Format("解压大小：{0}m => {1}m", static_cast<float>(header.bytesSize) / mebibyte,
                  static_cast<float>(header.decompressSize) / mebibyte);
}

PackBody PackBody::Read(const PackFile& pack, bool isHostAsked, const Allocate& allocate) {
    using DestroyType = WebGLSharedBuffers::DestroyType;
    const std::int32_t size = pack.header.decompressSize;
    const PackBody body{allocate(size), true};
    body.buffer->length = size;

    IWebGLLoad* host = isHostAsked ? WebGLLoadUtility::iWebglLoad : nullptr;
    std::int32_t hostSize = 0;
    const bool isFromHost = host && host->IsExistLzmaDecompressInWxCache(pack.lzmaName + "_" + pack.md5, hostSize) &&
                            hostSize == size && host->TryLoadLzmaDecompressInWxCache(pack.filePath, *body.buffer) == size;
    const bool isGood =
        isFromHost || MemoryStreamUtility::DeCompressToFixStreamInBrotli(pack.buffer->Content(), size, *body.buffer);
    WebGLSharedBuffers::Release(pack.buffer, DestroyType::Delay);
    if (isGood) return {body.buffer, !isFromHost};
    WebGLSharedBuffers::Release(body.buffer, DestroyType::Delay);
    return {};
}

void PackBody::OfferToHost(const PackFile& pack) const {
    if (isDecompressedHere && WebGLLoadUtility::iWebglLoad)
        WebGLLoadUtility::iWebglLoad->WriteDecompressLzmaBytesInWxCache(pack.lzmaName, pack.md5, *buffer);
}

}    // namespace client
