#pragma once

#include "assets/delivery/packs/WebGLSharedBuffers.h"

namespace client {

/// The head of a download pack, and how its body is decompressed. All numbers are little-endian:
///     int32    byte size of the whole file
///     int32    1 for a Brotli body, 0 for a plain one, which only packs of bundles may have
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

    /// Leaves the byte size to the caller: only he knows how many bytes came. What was read before the fault stays in `header`.
    static bool TryReadLzmaHeader(std::string_view pack, LzmaHeader& header);
    /// A readable head, and as many bytes as it says.
    static bool CheckVaildLzmaBytes(std::string_view pack);

    /// Decompresses the body of a pack. False when it is broken, or is not exactly as long as the head says.
    static bool DeCompressToFixStreamInBrotli(std::string_view pack, std::int32_t decompressSize, SharedBuffer& target);
};

}    // namespace client
