#pragma once

#include "core/util/WebGLSharedBuffers.h"

namespace client {

/// Reads the header of a download pack and decompresses its body. The header consists of little-endian numbers:
///     int32    byte size of the whole file
///     int32    1 for a Brotli body, 0 for an uncompressed one, which only bundle packs may have
///     int32    size of the body once decompressed
class MemoryStreamUtility {
public:
    static constexpr std::int32_t LzmaHeadByteSize = 12;
    /// No body may be this large or larger.
    static constexpr std::int32_t bodySizeLimit = 100 * 1024 * 1024;

    struct LzmaHeader {
        std::int32_t bytesSize = 0;
        bool useCompress = false;
        std::int32_t decompressSize = 0;
    };

    /// Does not compare `bytesSize` with the size of `pack`. On failure, `header` keeps the fields read so far.
    static bool TryReadLzmaHeader(std::string_view pack, LzmaHeader& header);
    /// Whether the header is valid and its `bytesSize` is the size of `pack`.
    static bool CheckVaildLzmaBytes(std::string_view pack);

    /// Decompresses the body of a pack. Returns false if it is damaged or its size is not exactly `decompressSize`.
    static bool DeCompressToFixStreamInBrotli(std::string_view pack, std::int32_t decompressSize, SharedBuffer& target);
};

}    // namespace client
