#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "assets/delivery/packs/WebGLSharedBuffers.h"

namespace client {

/// The scripts of one Lua pack. Each file is read once, so the pack gives memory back as its files are loaded.
class LuaLzmaBundle {
public:
    using DestroyType = WebGLSharedBuffers::DestroyType;

    /// The source of a file, good until the next compaction. Nothing for a file that is not there or was read before.
    std::optional<std::string_view> LoadLuaBytes(const std::string& luaName);
    /// The scripts are done with loading from this pack for now: keeps only what nobody has read.
    void ReleaseLoadedBuffer(DestroyType destroyType);
    /// Once a frame: shrinks the pack when more than half of it has been read.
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
    std::int64_t costSize = 0;     // of those that have been read
    ClearState clearState = ClearState::None;
    SharedBufferRef sharedBuffer;    // the table of files, then the files
    std::int32_t headEndPos = 0;
};

/// Reads downloaded Lua packs.
class WebGLLuaLzmaBundles {
public:
    /// Gives the downloaded buffer back. Nothing when the pack is broken, or is not the one that the manifest names.
    /// `useFixedDecompressSize` takes a buffer of the exact size and shrinks it from the start; `cacheable` lets the host keep
    /// the decompressed copy.
    static std::shared_ptr<LuaLzmaBundle> ReadLzma(const std::string& lzmaName, const std::string& md5,
                                                   const SharedBufferRef& sharedBuffer, const std::string& filePath,
                                                   bool useFixedDecompressSize, bool cacheable);
    /// Whether the downloaded bytes are the ones that the manifest names.
    static bool IsGenuine(const std::string& lzmaName, std::string_view pack);
};

}    // namespace client
