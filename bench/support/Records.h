#pragma once

#include <cstddef>
#include <vector>

/// Plain records that a loop walks round, some at a time. A figure with many objects is measured next to one with few and this
/// loop over as much memory as the others take: what memory beyond the caches costs differs from machine to machine.
///     Records others(18000, sizeof(Thing));
///     for (auto _ : bench) {
///         PassOverFewThings();
///         others.Visit(200);    // as many as a pass looks at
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
    struct alignas(64) Line {    // what caches load at once
        int value = 0;
    };
    static std::size_t LinesOf(std::size_t size) { return (size + sizeof(Line) - 1) / sizeof(Line); }

    std::vector<Line> lines;
    std::size_t linesOfOne, next = 0;
};
