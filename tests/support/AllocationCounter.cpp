/*
 * Replaces the global `new` and `delete` of the whole program with versions on `malloc` and
 * `free`, and counts each request, failed ones included.
 */
#include "support/AllocationCounter.h"

#include <atomic>
#include <cstdlib>
#include <new>

static std::atomic<int> allocationCount = 0;

int CountAllocations() { return allocationCount; }

[[gnu::noinline]] void* operator new(std::size_t size, const std::nothrow_t&) noexcept {
    ++allocationCount;
    // `malloc(0)` may return null, which the throwing form would report as `bad_alloc`.
    return std::malloc(size ? size : 1);
}
[[gnu::noinline]] void* operator new(std::size_t size) {
    if (void* memory = operator new(size, std::nothrow)) return memory;
    throw std::bad_alloc();
}
[[gnu::noinline]] void operator delete(void* memory) noexcept { std::free(memory); }
[[gnu::noinline]] void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }
[[gnu::noinline]] void operator delete(void* memory, const std::nothrow_t&) noexcept { std::free(memory); }
