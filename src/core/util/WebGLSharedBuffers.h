#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/Client.h"

namespace client {

/// Size classes. All buffers of a class have the same size, so they can be reused for pack after pack.
enum class BufferSizeType {
    Dynamic,            // the size that the caller requests
    Zero,               // a wrapper for the caller's own bytes
    CompressBr,         // a pack as downloaded
    ABDecompressBr,     // the body of a bundle pack
    LuaDecompressBr,    // the body of a Lua pack
    AssetBundle,        // one bundle of a bundle pack
    MaxCount
};

/// A pool of large byte buffers for downloads and their decompressed content.
///     const SharedBufferRef buffer = WebGLSharedBuffers::Allocate(size, "Decompress");
///     ...
///     WebGLSharedBuffers::Release(buffer, WebGLSharedBuffers::DestroyType::Delay);
/// After a restart, a buffer still in use keeps its bytes but no longer belongs to the pool. Main thread only.
class WebGLSharedBuffers {
public:
    enum class State { None, Using, Free, Destroy };
    enum class DestroyType {
        Immediate,       // freed when released
        Delay,           // kept for reuse, freed after a minute without a user
        DonotDestory,    // kept until the restart
    };

    struct SharedBuffer {
        std::string name;    // of the current or last user
        std::string bytes;
        std::int32_t size = 0;    // the allocated size, by which a free buffer is found
        BufferSizeType sizeType = BufferSizeType::Dynamic;
        State state = State::None;
        DestroyType disposeType = DestroyType::Immediate;
        float lastReleaseTime = 0;
        std::int32_t length = 0;    // bytes in use; the rest is left over from previous users

        /// The bytes in use.
        std::string_view Content() const;
    };
    using SharedBufferRef = std::shared_ptr<SharedBuffer>;

    static void Describe();

    static void Initialize();
    /// A buffer of exactly this size.
    static SharedBufferRef Allocate(std::int32_t size, const std::string& name);
    /// A buffer of the current size of its class.
    static SharedBufferRef Allocate(BufferSizeType sizeType, const std::string& name);
    /// A wrapper for existing bytes.
    static SharedBufferRef Wrap(std::string bytes, const std::string& name);
    static void Release(const SharedBufferRef& buffer, DestroyType disposeType);

    /// Sizes only grow.
    static void SetBufferSize(BufferSizeType sizeType, std::int32_t size);
    static std::int32_t GetBufferSize(BufferSizeType sizeType);

    /// Checks one buffer per call and frees it if it has been unused for long.
    static void Update();
    static void DestroyAllUnused();
    /// Passes the log of the login phase to the memory profile.
    static void TryCompleteLoginLog();
    static void OnGameStop();

    // Statistics, in bytes.
    static const std::int64_t& usingBufferSize;
    static const std::int64_t& totalBufferSize;       // in use or free
    static const std::int64_t& allocatedSize;         // of all buffers allocated since the start
    static const std::int64_t& allocatedFixedSize;    // the part of `allocatedSize` that has a size class

private:
    struct LogItem {
        std::string log;
        float time;
    };
    using Sizes = std::array<std::int32_t, static_cast<std::size_t>(BufferSizeType::MaxCount)>;
    static constexpr std::int32_t mebibyte = 1024 * 1024;
    static constexpr Sizes initialSizes{0, 0, 3 * mebibyte, 3 * mebibyte, mebibyte, mebibyte};

    static SharedBufferRef Allocate(BufferSizeType sizeType, std::int32_t size, const std::string& name);
    static void Destroy(const SharedBufferRef& buffer);
    static void Note(std::string_view action, const SharedBuffer& buffer);

    struct Run;
    static Run run;
};

using SharedBuffer = WebGLSharedBuffers::SharedBuffer;
using SharedBufferRef = WebGLSharedBuffers::SharedBufferRef;

}    // namespace client
