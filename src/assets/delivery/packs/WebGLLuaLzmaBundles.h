#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "core/util/WebGLSharedBuffers.h"

namespace client {

/// The scripts of one Lua pack. Each file can be read once, so the memory of files already read is freed.
class LuaLzmaBundle {
public:
    using DestroyType = WebGLSharedBuffers::DestroyType;

    /// The source of a file, valid until the next compaction. Empty for an unknown file and for one read before.
    std::optional<std::string_view> LoadLuaBytes(const std::string& luaName);
    /// Frees the files already read. Call it when scripts have finished loading from this pack for now.
    void ReleaseLoadedBuffer(DestroyType destroyType);
    /// Call it once a frame. Frees the files already read when they are more than half of the pack.
    void TryCompactionBuffer();
    void Dispose(DestroyType destroyType);

    const std::string& GetName() const { return name; }
    const std::vector<std::string>& GetAllAssetNames() const { return luaNames; }

private:
    friend class WebGLLuaLzmaBundles;
    enum class ClearState { None, WaitRelease, WaitCompaction, Destroy };
    struct Header {
        std::int32_t offset = 0;    // from `headEndPos`
        std::int32_t size = 0;
        bool loaded = false;
    };

    bool Open(bool isFixedSize);
    void CompactBuffer(std::string_view reason, DestroyType destroyType);

    std::string name;
    std::unordered_map<std::string, Header> headerDic;
    std::vector<std::string> luaNames;
    std::int64_t totalSize = 0;    // of the files in the buffer
    std::int64_t costSize = 0;     // of the files already read
    ClearState clearState = ClearState::None;
    SharedBufferRef sharedBuffer;    // contains the table of files, then the files
    std::int32_t headEndPos = 0;
};

/// Reads downloaded Lua packs.
class WebGLLuaLzmaBundles {
public:
    /// Reads a pack and releases the downloaded buffer. Returns null if the pack is damaged or doesn't match the manifest.
    /// `useFixedDecompressSize` takes a buffer of the exact size and frees read files from the start. `cacheable` lets the host
    /// store the decompressed copy.
    static std::shared_ptr<LuaLzmaBundle> ReadLzma(const std::string& lzmaName, const std::string& md5,
                                                   const SharedBufferRef& sharedBuffer, const std::string& filePath,
                                                   bool useFixedDecompressSize, bool cacheable);
    /// Whether the MD5 of the downloaded pack matches the manifest.
    static bool HasExpectedChecksum(const std::string& lzmaName, std::string_view pack);
};

}    // namespace client
