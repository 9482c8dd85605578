#include <benchmark/benchmark.h>

#include "engine/base/MemoryUse.h"

/// The main function of all benchmarks that don't define their own. Keeps freed memory, as the client does.
int main(int count, char** arguments) {
    engine::MemoryUse::KeepFreedMemory();
    benchmark::Initialize(&count, arguments);
    benchmark::RunSpecifiedBenchmarks();
}
