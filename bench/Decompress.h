/*
 * Decompresses a pack's brotli body into one buffer that the iterations share: bytes 8 to 11 hold
 * the size, which sets the buffer's length, and the compressed data starts at byte 12.
 */
#pragma once

#include <benchmark/benchmark.h>
#include <brotli/decode.h>

#include "engine/base/ByteReader.h"

/// The reference for code that reads a pack: only decompresses it.
inline void DecompressPack(benchmark::State& bench, const std::string& pack) {
    std::string body(engine::ByteReader(pack.data() + 8, 4).Read<std::int32_t>(), '\0');
    for (auto _ : bench) {
        // The decoder overwrites the size with the number of bytes written, so it is set to the
        // capacity anew each time.
        std::size_t size = body.size();
        BrotliDecoderDecompress(pack.size() - 12, reinterpret_cast<const std::uint8_t*>(pack.data()) + 12, &size,
                                reinterpret_cast<std::uint8_t*>(body.data()));
    }
    bench.SetBytesProcessed(static_cast<std::int64_t>(bench.iterations() * body.size()));
}
