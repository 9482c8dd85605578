#pragma once

#include <cstdint>

namespace engine {

/// The memory of this process, in bytes.
struct MemoryUse {
    std::int64_t reserved = 0;    // private to this process, without what the heap keeps for later
    std::int64_t inUse = 0;       // the part allocated on the heap, without the memory of scripts

    static MemoryUse Read();
    /// Keeps freed memory for the next frame; software rendering is up to three times slower without this. To be called first in
    /// `main`.
    static void KeepFreedMemory();
};

}    // namespace engine
