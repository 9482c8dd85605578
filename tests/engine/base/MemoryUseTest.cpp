#include "engine/base/MemoryUse.h"

#include <gtest/gtest.h>

#include <cstring>
#include <vector>

// The heap of the C library, which `MemoryUse` reads. The sanitizers replace `malloc` by a heap of their own.
extern "C" void* __libc_malloc(std::size_t size);
extern "C" void __libc_free(void* block);

namespace engine {
namespace {

TEST(MemoryUse, MemoryThatTheHeapKeepsForLaterIsNotReserved) {
    constexpr std::int64_t size = 1000, count = 100'000;
    const std::int64_t before = MemoryUse::Read().reserved;
    std::vector<void*> blocks;
    for (int i = 0; i < count; ++i) blocks.push_back(std::memset(__libc_malloc(size), 1, size));
    EXPECT_GT(MemoryUse::Read().reserved, before + size * count * 9 / 10);
    // The last block keeps the heap from returning the others to the system.
    for (int i = 0; i < count - 1; ++i) __libc_free(blocks[i]);
    // The address sanitizer's notes about them may stay, which take up to an eighth of their size.
    EXPECT_LT(MemoryUse::Read().reserved, before + size * count / 2);
    __libc_free(blocks.back());
}

}    // namespace
}    // namespace engine
