#include <benchmark/benchmark.h>

#include "engine/base/MemoryUse.h"

/// The main function of the figures that have none of their own. Memory is kept as the client keeps it.
int main(int count, char** arguments) {
    engine::MemoryUse::KeepFreedMemory();
    benchmark::Initialize(&count, arguments);
    benchmark::RunSpecifiedBenchmarks();
}
