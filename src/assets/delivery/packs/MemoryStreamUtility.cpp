#include "assets/delivery/packs/MemoryStreamUtility.h"

#include <brotli/decode.h>

#include "engine/base/ByteReader.h"

namespace client {

bool MemoryStreamUtility::TryReadLzmaHeader(std::string_view pack, LzmaHeader& header) {
    header = {};
    if (pack.size() < LzmaHeadByteSize) return false;
    ByteReader reader(pack);
    header.bytesSize = reader.Read<std::int32_t>();
    const auto flag = reader.Read<std::int32_t>();
    if (flag != 0 && flag != 1) return false;
    header.useCompress = flag == 1;
    header.decompressSize = reader.Read<std::int32_t>();
    return header.decompressSize >= 0 && header.decompressSize < bodySizeLimit;
}

bool MemoryStreamUtility::CheckVaildLzmaBytes(std::string_view pack) {
    LzmaHeader header;
    return TryReadLzmaHeader(pack, header) && header.bytesSize >= 0 && static_cast<std::size_t>(header.bytesSize) == pack.size();
}

bool MemoryStreamUtility::DeCompressToFixStreamInBrotli(std::string_view pack, std::int32_t decompressSize,
                                                        SharedBuffer& target) {
    if (pack.size() < LzmaHeadByteSize || target.bytes.size() < static_cast<std::size_t>(decompressSize)) return false;
    const std::string_view body = pack.substr(LzmaHeadByteSize);
    std::size_t produced = static_cast<std::size_t>(decompressSize);
    const auto result = BrotliDecoderDecompress(body.size(), reinterpret_cast<const std::uint8_t*>(body.data()), &produced,
                                                reinterpret_cast<std::uint8_t*>(target.bytes.data()));
    target.length = decompressSize;
    return result == BROTLI_DECODER_RESULT_SUCCESS && produced == static_cast<std::size_t>(decompressSize);
}

}    // namespace client
