#include "engine/base/MemoryUse.h"

#include <malloc.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>

namespace engine {

MemoryUse MemoryUse::Read() {
    MemoryUse use;
    if (std::FILE* file = std::fopen("/proc/self/statm", "re")) {
        long total = 0, resident = 0, shared = 0;    // in pages
        if (std::fscanf(file, "%ld %ld %ld", &total, &resident, &shared) == 3)
            use.reserved = std::int64_t{resident - shared} * ::sysconf(_SC_PAGESIZE);
        std::fclose(file);
    }
    const struct mallinfo2 heap = ::mallinfo2();
    use.inUse = static_cast<std::int64_t>(heap.uordblks + heap.hblkhd);
    // The heap may count free memory that the system has swapped out.
    use.reserved = std::max(use.reserved - static_cast<std::int64_t>(heap.fordblks), use.inUse);
    return use;
}

void MemoryUse::KeepFreedMemory() {
    ::mallopt(M_MMAP_THRESHOLD, 64 << 20);
    ::mallopt(M_TRIM_THRESHOLD, 256 << 20);    // no M_TOP_PAD: `Read` would subtract memory that was never touched
}

}    // namespace engine
