// Compares path finding on the cells of a map with a plain breadth-first search.

#include <benchmark/benchmark.h>

#include <algorithm>
#include <random>

#include "assets/delivery/packs/WebGLInitCfgLzmaBundle.h"
#include "builder/formats/ConfigurationPack.h"
#include "builder/formats/Packs.h"
#include "core/host/SystemInfos.h"
#include "engine/base/Log.h"
#include "scene/ways/GridFindWay.h"

namespace client {
namespace {

struct Search {
    int startX, startY, endX, endY;
};

/// A square map of rooms of 15 x 15 cells, each with a door in every wall.
class Rooms {
public:
    explicit Rooms(int side) : side(side), cells(static_cast<std::size_t>(side) * side, '\1') {
        for (int y = 0; y < side; ++y)
            for (int x = 0; x < side; ++x) {
                // Every wall has its opening at a fixed offset: (15, 11) and (4, 15) are doors,
                // while (15, 15), where walls cross, stays closed. The pattern repeats every 16
                // cells, 15 for the room and one for the wall.
                const bool isDoor = x % 16 == 4 || y % 16 == 11;
                if ((x % 16 == 15 || y % 16 == 15) && !isDoor) cells[x + static_cast<std::size_t>(y) * side] = '\0';
            }
        Log::SetEnabled(false);
        // The shared buffers must be set up before Wrap uses them, and the tables must be read
        // before Load asks for the grid.
        SystemInfos::s_isAssetBundle = true;
        WebGLSharedBuffers::Initialize();
        builder::ConfigurationPack tables;
        // The scene id 1 is the one that Load passes to LoadData.
        tables.walkGrids.push_back({.sceneId = 1, .width = side, .height = side, .cells = cells});
        WebGLInitCfgLzmaBundle::ReadLzma("lzmas/initcfg_brotli", "1",
                                         WebGLSharedBuffers::Wrap(builder::WritePack(tables.Write()), "bench"), "none");
    }

    GridFindWay Load() const {
        GridFindWay ways;
        // The last argument is the number of free cells, counted from the same cells that went
        // into the tables.
        ways.LoadData(1, side, side, "", static_cast<int>(std::count(cells.begin(), cells.end(), '\1')));
        return ways;
    }

    std::vector<Search> ChooseSearches(int count) const {
        // The count is also the seed. FindWays and PlainSearches both ask for 200 searches on a
        // map of the same side, so they get the same ones and their times can be compared.
        std::mt19937 random(count);
        const auto chooseFree = [&](int& x, int& y) {
            // Draws both coordinates again until the cell is free. A wall cell holds 0 and repeats
            // the loop.
            do {
                x = static_cast<int>(random() % side);
                y = static_cast<int>(random() % side);
            } while (!cells[x + static_cast<std::size_t>(y) * side]);
        };
        std::vector<Search> searches(count);
        for (Search& search : searches) {
            chooseFree(search.startX, search.startY);
            chooseFree(search.endX, search.endY);
        }
        return searches;
    }

    const int side;
    std::string cells;
};

void FindWays(benchmark::State& bench) {
    const Rooms rooms(256);
    GridFindWay ways = rooms.Load();
    const std::vector<Search> searches = rooms.ChooseSearches(200);
    // The doors connect all rooms and the searches begin and end on free cells, so a failed search
    // means that the benchmark doesn't measure what it should.
    for (auto _ : bench)
        for (const Search& search : searches)
            if (!ways.FindWay(search.startX, search.startY, search.endX, search.endY, false, false))
                bench.SkipWithError("There is a way");
}
BENCHMARK(FindWays)->Unit(benchmark::kMicrosecond);

void PlainSearches(benchmark::State& bench) {
    const Rooms rooms(256);
    const std::vector<Search> searches = rooms.ChooseSearches(200);
    // Straight steps come before diagonal ones. A diagonal step looks only at its target cell, not
    // at the two cells beside it.
    constexpr std::pair<int, int> steps[] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}, {-1, 1}, {1, 1}, {1, -1}, {-1, -1}};
    std::vector<int> parents, waiting;
    const auto find = [&](const Search& search) {
        // Cells are numbered row by row: on this map of side 256, (3, 2) is 3 + 2 * 256 = 515.
        const int start = search.startX + search.startY * rooms.side, end = search.endX + search.endY * rooms.side;
        // A parent of -1 marks a cell that hasn't been reached. The start is its own parent, so
        // the search doesn't enter it again.
        parents.assign(rooms.cells.size(), -1);
        waiting.assign(1, start);
        parents[start] = start;
        // The list grows while it is read, and push_back may move its memory, so the loop uses an
        // index instead of an iterator.
        for (std::size_t i = 0; i < waiting.size(); ++i) {
            const int from = waiting[i], fromX = from % rooms.side, fromY = from / rooms.side;
            for (const auto& [stepX, stepY] : steps) {
                const int x = fromX + stepX, y = fromY + stepY;
                // Must come before the cell number is computed: x = -1 would otherwise give the
                // last cell of the row above.
                if (x < 0 || y < 0 || x >= rooms.side || y >= rooms.side) continue;
                const int to = x + y * rooms.side;
                if (!rooms.cells[to] || parents[to] >= 0) continue;
                parents[to] = from;
                if (to == end) return true;
                waiting.push_back(to);
            }
        }
        return false;
    };
    for (auto _ : bench)
        for (const Search& search : searches) benchmark::DoNotOptimize(find(search));
}
BENCHMARK(PlainSearches)->Unit(benchmark::kMicrosecond);

/// Finds a path of twenty steps. The argument is the width of the map.
void FindShortWay(benchmark::State& bench) {
    const Rooms rooms(static_cast<int>(bench.range(0)));
    GridFindWay ways = rooms.Load();
    // The target is 20 columns and 10 rows away, behind the wall at x = 63. Its door at y = 59
    // takes 13 steps to reach and leaves 7 to the end, so the detour costs nothing.
    for (auto _ : bench)
        if (!ways.FindWay(50, 50, 70, 60, false, false)) bench.SkipWithError("There is a way");
}
// Both maps contain the same short path, so a difference between the two times comes from the size
// of the map.
BENCHMARK(FindShortWay)->Arg(100)->Arg(1000);

}    // namespace
}    // namespace client
