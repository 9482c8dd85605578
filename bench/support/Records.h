#pragma once

#include <cstddef>
#include <vector>

/// Plain memory for the reference of a benchmark with many objects. The reference has few objects, and also reads as much memory as
/// the others would take. This is fairer, because the cost of cache misses differs between machines.
///     Records others(18000, sizeof(Thing));
///     for (auto _ : bench) {
///         PassOverFewThings();
///         others.Visit(200);    // as many as the measured code visits
///     }
class Records {
public:
    Records(std::size_t count, std::size_t size) : lines(count * LinesOf(size)), linesOfOne(LinesOf(size)) {}

    void Visit(std::size_t count) {
        if (lines.empty()) return;
        for (std::size_t i = 0; i < count * linesOfOne; ++i) {
            ++lines[next].value;
            if (++next == lines.size()) next = 0;
        }
    }

private:
    struct alignas(64) Line {    // one cache line
        int value = 0;
    };
    static std::size_t LinesOf(std::size_t size) { return (size + sizeof(Line) - 1) / sizeof(Line); }

    std::vector<Line> lines;
    std::size_t linesOfOne, next = 0;
};
