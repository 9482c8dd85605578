#pragma once

#include <functional>
#include <string>

#include "assets/delivery/packs/MemoryStreamUtility.h"

namespace client {

/// A downloaded pack, as its readers get it.
struct PackFile {
    std::string lzmaName;
    std::string md5;    // the end of its file's name: an md5, or the asset version
    SharedBufferRef buffer;
    std::string filePath;    // below the update URL
    MemoryStreamUtility::LzmaHeader header;

    /// False when the head is unreadable or the file is not as long as it says.
    bool ReadHeader();
    /// How much smaller the download was, for the login log.
    std::string SizesText() const;
};

/// The decompressed body of a pack.
struct PackBody {
    SharedBufferRef buffer;    // none when the pack is broken
    bool isDecompressedHere = false;

    using Allocate = std::function<SharedBufferRef(std::int32_t size)>;
    /// Takes the decompressed copy that the host may hold, else decompresses. Gives the downloaded buffer back.
    static PackBody Read(const PackFile& pack, bool isHostAsked, const Allocate& allocate);
    /// Lets the host keep the body, unless it came from there.
    void OfferToHost(const PackFile& pack) const;
};

}    // namespace client
