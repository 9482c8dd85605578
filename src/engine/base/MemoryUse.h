#pragma once

#include <cstdint>

namespace engine {

/// What the process takes from the machine, in bytes.
struct MemoryUse {
    std::int64_t reserved = 0;    // held by this process alone, in use or not
    std::int64_t inUse = 0;       // the part of it that objects fill; without the memory of the scripts

    static MemoryUse Read();
    /// Keeps what is freed for the next frame; software GL is up to three times slower without. First thing in `main`.
    static void KeepFreedMemory();
};

}    // namespace engine
