#pragma once

#include <functional>
#include <string>

#include "assets/delivery/packs/MemoryStreamUtility.h"

namespace client {

/// A downloaded pack before it is decompressed.
struct PackFile {
    std::string lzmaName;
    std::string md5;    // the last part of its file name: an MD5, or the asset version
    SharedBufferRef buffer;
    std::string filePath;    // below the update URL
    MemoryStreamUtility::LzmaHeader header;

    /// Returns false if the header is not valid or the file has a different size.
    bool ReadHeader();
    /// The compressed and the decompressed size, for the login log.
    std::string SizesText() const;
};

/// The decompressed body of a pack.
struct PackBody {
    SharedBufferRef buffer;    // null if the pack is damaged
    bool isDecompressedHere = false;

    using Allocate = std::function<SharedBufferRef(std::int32_t size)>;
    /// Reads the host's decompressed copy if there is one, otherwise decompresses the pack. Releases the downloaded buffer.
    static PackBody Read(const PackFile& pack, bool isHostAsked, const Allocate& allocate);
    /// Passes the body to the host to store, unless it came from there.
    void OfferToHost(const PackFile& pack) const;
};

}    // namespace client
