// Path finding on the cells of a map: the exact points that games rely on, and robustness against wrong maps and arguments.

#include "scene/ways/GridFindWay.h"

#include <gmock/gmock.h>
#include <lzma.h>

#include <random>

#include "core/host/SystemInfos.h"
#include "engine/base/Base64.h"
#include "scene/data/RSceneLogicDatas.h"
#include "scene/ways/Grids.h"
#include "support/AllocationCounter.h"
#include "support/CapturedLog.h"
#include "support/Rounds.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;
using Point = std::tuple<int, int>;
using Points = std::vector<Point>;

/// Encodes cells like the scripts of older games: five bytes of settings and a raw LZMA stream, in Base64.
std::string MakeMask(const std::string& cells) {
    lzma_options_lzma options;
    lzma_lzma_preset(&options, 0);
    options.dict_size = 1 << 16;
    const lzma_filter filters[] = {{LZMA_FILTER_LZMA1, &options}, {LZMA_VLI_UNKNOWN, nullptr}};
    std::string mask(5 + cells.size() + 1000, '\0');
    auto* const bytes = reinterpret_cast<std::uint8_t*>(mask.data());
    lzma_properties_encode(filters, bytes);
    std::size_t end = 5;
    lzma_raw_buffer_encode(filters, nullptr, reinterpret_cast<const std::uint8_t*>(cells.data()), cells.size(), bytes, &end,
                           mask.size());
    mask.resize(end);
    return ToBase64(mask);
}

class GridFindWayTest : public testing::Test {
protected:
    GridFindWayTest() { SystemInfos::s_isAssetBundle = true; }
    ~GridFindWayTest() override {
        SystemInfos::s_isAssetBundle = false;
        RSceneLogicDatas::ReadDataInBuffer("");
    }

    static int CountValued(const std::string& cells) {
        return static_cast<int>(cells.size() - std::count(cells.begin(), cells.end(), '\0'));
    }
    /// Creates a path finder with enough memory for these maps, but without loading one. The maps get the scene ids 0, 1, 2 ...
    static GridFindWay MakeFor(const std::vector<Drawing>& maps) {
        MapTable table;
        int scene = 0;
        for (const Drawing& map : maps) table.Add(scene++, map.Width(), map.Height(), map.Cells());
        RSceneLogicDatas::ReadDataInBuffer(table.Section());
        return {};
    }
    static void Load(GridFindWay& ways, int scene, const Drawing& map) {
        ways.LoadData(scene, map.Width(), map.Height(), "", CountValued(map.Cells()));
    }
    static GridFindWay Load(const Drawing& map) {
        GridFindWay ways = MakeFor({map});
        Load(ways, 0, map);
        return ways;
    }

    static Points FindPath(GridFindWay& ways, Point start, Point end, int range = 0, bool ignoreBlock = false) {
        if (!ways.FindWay(std::get<0>(start), std::get<1>(start), std::get<0>(end), std::get<1>(end), false, ignoreBlock))
            return {{-1, -1}};
        ways.GenerateInflexPoints(range);
        Points path;
        for (int i = 0; i < ways.GetPathLenth(); ++i) path.push_back(ways.GetPathPoint(i));
        return path;
    }

    CapturedLog log;
};

TEST_F(GridFindWayTest, EachTypeOfCellHasItsOwnRules) {
    struct Case {
        char letter;
        bool isBlock, isPassed;
        const char* belongsTo = "";
    };
    for (const auto& [letter, isBlock, isPassed, belongsTo] :
         {Case{'#', true, false}, Case{'.', false, true}, Case{'s', false, true, "safe"}, Case{'o', true, true},
          Case{'W', false, true, "water"}, Case{'=', false, true}, Case{'r', false, true, "ripple"}, Case{'c', true, false},
          Case{'t', false, true}, Case{'b', true, true}, Case{'h', true, false, "high"}, Case{'T', false, true},
          Case{'F', false, true}, Case{'w', false, true}, Case{'?', false, true}}) {
        SCOPED_TRACE(letter);
        const bool isHigh = letter == 'h';
        GridFindWay ways = Load({{std::string(".") + letter + "."}});
        EXPECT_EQ(ways.IsBlock(1, 0), isBlock);
        EXPECT_EQ(ways.IsBlock(1, 0, true), isBlock && !isHigh);
        EXPECT_FALSE(ways.IsBlock(1, 0, false, true));
        EXPECT_EQ(ways.FindWay(0, 0, 2, 0, false, false), isPassed);
        EXPECT_EQ(ways.FindWay(0, 0, 2, 0, true, false), isPassed || isHigh);
        EXPECT_EQ(ways.FindWay(0, 0, 1, 0, false, false), !isBlock);
        EXPECT_EQ(ways.IsWayLine(0, 0, 2, 0), !isBlock);
        EXPECT_EQ(ways.IsInSafeArea(1, 0), belongsTo == std::string("safe"));
        EXPECT_EQ(ways.IsHighArea(1, 0), isHigh);
        EXPECT_EQ(ways.IsWaterWay(1, 0), belongsTo == std::string("water"));
        EXPECT_EQ(ways.IsWaterRipple(1, 0), belongsTo == std::string("ripple"));
    }
}

TEST_F(GridFindWayTest, OutsideTheMapThereIsNoWay) {
    GridFindWay ways = Load({{"...", "..."}});
    for (const auto& [x, y] : Points{{-1, 0}, {0, -1}, {3, 0}, {0, 2}, {-2147483647 - 1, 2147483647}}) {
        EXPECT_TRUE(ways.IsBlock(x, y, true, true));
        EXPECT_EQ(ways.GetCellType_Int(x, y), static_cast<int>(GridCellType::Obstacle));
        EXPECT_TRUE(ways.IsInSafeArea(x, y) && ways.IsHighArea(x, y));
        EXPECT_FALSE(ways.IsWaterWay(x, y) || ways.IsWaterRipple(x, y));
        EXPECT_FALSE(ways.FindWay(x, y, 1, 1, false, true) || ways.FindWay(1, 1, x, y, false, true));
    }
    EXPECT_FALSE(ways.FindWay(1, 1, 1, 1, false, false)) << "start and end are the same";
}

TEST_F(GridFindWayTest, WaysHaveTheExactPointsThatGamesRelyOn) {
    struct Case {
        Drawing map;
        Point start, end;
        int range;
        Points path;
    };
    const Drawing row{{"........"}}, pillar{{".....", ".###.", "....."}};
    const Case cases[] = {
        {row, {0, 0}, {6, 0}, 0, {{0, 0}, {6, 0}}},
        {row, {0, 0}, {6, 0}, 1, {{0, 0}, {5, 0}}},
        {row, {0, 0}, {6, 0}, 3, {{0, 0}, {3, 0}}},
        {row, {0, 0}, {6, 0}, 9, {}},    // already within range
        {pillar, {0, 1}, {4, 1}, 0, {{0, 1}, {1, 2}, {3, 2}, {4, 1}}},
        {pillar, {0, 0}, {4, 2}, 0, {{0, 0}, {3, 0}, {4, 2}}},
        // Between two diagonal corners, and across a cell on which no way may end.
        {{{".#", "#."}}, {0, 0}, {1, 1}, 0, {{0, 0}, {1, 1}}},
        {{{"...o...", "###o###"}}, {0, 0}, {6, 0}, 0, {{0, 0}, {6, 0}}},
        // A road is worth a turn, but not an additional step.
        {{{"=======", ".......", "......."}}, {0, 1}, {6, 1}, 0, {{0, 1}, {4, 0}, {6, 1}}},
        {{{"=====", ".###.", "....."}}, {0, 1}, {4, 1}, 0, {{0, 1}, {1, 2}, {3, 2}, {4, 1}}},
        {{{".......", "#####.#", "......."}}, {0, 0}, {0, 2}, 0, {{0, 0}, {4, 0}, {5, 1}, {4, 2}, {0, 2}}},
        {{{".......", ".#####.", "...#...", "##.#.##", "......."}}, {0, 0}, {6, 4}, 0, {{0, 0}, {0, 1}, {3, 4}, {6, 4}}},
        {{{"..........", "..........", "########..", "..........", ".........."}},
         {0, 0},
         {0, 4},
         0,
         {{0, 0}, {6, 0}, {8, 2}, {7, 3}, {0, 4}}},
    };
    for (const Case& test : cases) {
        GridFindWay ways = Load(test.map);
        EXPECT_EQ(FindPath(ways, test.start, test.end, test.range), test.path) << testing::PrintToString(test.map.rows);
    }
    EXPECT_THAT(log.Take(), IsEmpty());
}

TEST_F(GridFindWayTest, AFailedSearchKeepsTheLastWay) {
    GridFindWay ways = Load({{"....#."}});
    const Points path = FindPath(ways, {0, 0}, {3, 0});
    EXPECT_FALSE(ways.FindWay(0, 0, 4, 0, false, false));
    ways.GenerateInflexPoints(0);
    EXPECT_EQ(ways.GetPathPoint(1), path[1]);
    for (const int wrong : {-1, 2}) EXPECT_THROW(ways.GetPathPoint(wrong), std::out_of_range);
    // This search runs, but finds nothing.
    EXPECT_FALSE(ways.FindWay(0, 0, 5, 0, false, false));
    ways.GenerateInflexPoints(0);
    EXPECT_EQ(ways.GetPathLenth(), 0);
}

// Without roads, a way exists if the cells are connected, and it has the fewest possible steps.
TEST_F(GridFindWayTest, ItFindsTheShortestWayOnAnyMap) {
    std::mt19937 random(11);
    int foundCount = 0;
    for (int round = 0; round < 300; ++round) {
        const int width = 2 + static_cast<int>(random() % 30), height = 2 + static_cast<int>(random() % 30);
        const unsigned share = 2 + random() % 5;
        Drawing map{std::vector<std::string>(height, std::string(width, '.'))};
        for (std::string& row : map.rows)
            for (char& cell : row)
                if (random() % share == 0) cell = '#';
        GridFindWay ways = Load(map);
        const int startX = static_cast<int>(random() % width), startY = static_cast<int>(random() % height);
        // The number of steps to each cell.
        std::vector<int> steps(width * height, -1);
        std::vector<int> waiting;
        if (map.rows[startY][startX] == '.') waiting.push_back(startX + startY * width), steps[waiting[0]] = 0;
        for (std::size_t i = 0; i < waiting.size(); ++i)
            for (int y = waiting[i] / width - 1; y <= waiting[i] / width + 1; ++y)
                for (int x = waiting[i] % width - 1; x <= waiting[i] % width + 1; ++x) {
                    if (x < 0 || y < 0 || x >= width || y >= height || map.rows[y][x] == '#' || steps[x + y * width] >= 0)
                        continue;
                    steps[x + y * width] = steps[waiting[i]] + 1;
                    waiting.push_back(x + y * width);
                }
        for (int k = 0; k < 10; ++k) {
            const int endX = static_cast<int>(random() % width), endY = static_cast<int>(random() % height);
            const int wanted = steps[endX + endY * width];
            ASSERT_EQ(ways.FindWay(startX, startY, endX, endY, false, false), wanted > 0) << testing::PrintToString(map.rows);
            if (wanted <= 0) continue;
            ++foundCount;
            ways.GenerateInflexPoints(0);
            int length = 0;
            for (int i = 1; i < ways.GetPathLenth(); ++i) {
                const auto [x, y] = ways.GetPathPoint(i - 1);
                const auto [nextX, nextY] = ways.GetPathPoint(i);
                EXPECT_TRUE(ways.IsWayLine(nextX, nextY, x, y)) << "corners are cut as seen from the end";
                length += std::max(std::abs(nextX - x), std::abs(nextY - y));
            }
            EXPECT_LE(length, wanted) << "smoothing only makes it shorter";
            EXPECT_EQ(ways.GetPathPoint(0), Point(startX, startY));
            EXPECT_EQ(ways.GetPathPoint(ways.GetPathLenth() - 1), Point(endX, endY));
        }
    }
    EXPECT_GT(foundCount, 500);
}

TEST_F(GridFindWayTest, IgnoringBlocksStillGivesShortWaysButNoneOutOfAWall) {
    GridFindWay ways = Load({{"...h...", "cc#b..."}});
    EXPECT_EQ(FindPath(ways, {0, 0}, {3, 1}, 0, true), (Points{{0, 0}, {2, 0}, {3, 1}}));
    EXPECT_FALSE(ways.FindWay(2, 1, 0, 0, false, true));
    EXPECT_FALSE(ways.FindWay(0, 0, 2, 1, false, true));

    // So long that the costs don't fit into 16 bits, and with several ways to most cells.
    Drawing winding;
    for (int y = 0; y < 200; ++y) {
        const bool isWall = y % 4 == 3;
        winding.rows.push_back(std::string(150, isWall ? '#' : y % 8 == 1 ? '=' : '.'));
        if (isWall) winding.rows.back().replace(y % 8 == 3 ? 147 : 0, 3, "...");
    }
    ways = Load(winding);
    const Points path = FindPath(ways, {0, 0}, {0, 198}, 0, true);
    EXPECT_EQ(path.front(), Point(0, 0));
    EXPECT_LT(path.size(), 400u);
    EXPECT_EQ(path, FindPath(ways, {0, 0}, {0, 198}));
}

TEST_F(GridFindWayTest, CellsCanBeBlockedAndFreed) {
    const Drawing wall{{"...", "#.#", "..."}};
    GridFindWay ways = Load(wall);
    ways.RevertBlock(1, 1);    // there is no block yet
    ways.SetBlock(1, 1, 0);
    EXPECT_FALSE(ways.FindWay(1, 0, 1, 2, false, false));
    EXPECT_EQ(ways.GetCellType_Int(1, 1), static_cast<int>(GridCellType::Obstacle));
    ways.SetBlock(1, 1, 2);    // ways may cross it, but not end there
    EXPECT_TRUE(ways.FindWay(1, 0, 1, 2, false, false));
    EXPECT_FALSE(ways.FindWay(1, 0, 1, 1, false, false));
    EXPECT_EQ(ways.GetCellType_Int(1, 1), static_cast<int>(GridCellType::ObstacleWay));
    ways.RevertBlock(1, 1);
    EXPECT_FALSE(ways.IsBlock(1, 1));
    // Coordinates outside the map must not wrap into the next or the previous row.
    for (const int x : {-1, 3}) ways.SetBlock(x, 1, 0);
    EXPECT_FALSE(ways.IsBlock(2, 0) || ways.IsBlock(0, 2));
}

TEST_F(GridFindWayTest, ASecondMapForgetsTheFirst) {
    const Drawing wide{{"......", "......", "......"}}, narrow{{"..", ".#"}}, tall{{"...", ".#.", "...", "...", "..."}};
    GridFindWay ways = MakeFor({wide, narrow, tall});
    for (int round = 0; round < 2; ++round)
        for (int scene = 0; scene < 3; ++scene) {
            const Drawing& map = scene == 0 ? wide : scene == 1 ? narrow : tall;
            Load(ways, scene, map);
            ways.GenerateInflexPoints(0);
            EXPECT_EQ(ways.GetPathLenth(), 0);
            ways.SetBlock(0, 0, 0);    // the next map must not keep this block
            ways.RevertBlock(0, 0);
            for (int y = 0; y < map.Height(); ++y)
                for (int x = 0; x < map.Width(); ++x) EXPECT_EQ(ways.IsBlock(x, y), map.rows[y][x] == '#');
            EXPECT_EQ(ways.GetWidth(), map.Width());
            EXPECT_TRUE(ways.FindWay(0, 0, 1, 0, false, false));
            for (int x = 0; x < map.Width(); ++x) ways.SetBlock(x, 0, 0);
        }
    EXPECT_THAT(log.Take(), IsEmpty());
}

TEST_F(GridFindWayTest, LinesRoundToTheNearestCell) {
    const GridFindWay ways = Load({{".......",    //
                                    "...#...",    //
                                    "......."}});
    EXPECT_TRUE(ways.IsWayLine(0, 1, 2, 1));
    EXPECT_FALSE(ways.IsWayLine(0, 1, 6, 1));
    EXPECT_FALSE(ways.IsWayLine(2, 1, 3, 1)) << "next to it, but blocked";
    EXPECT_TRUE(ways.IsWayLine(3, 1, 5, 1)) << "the start is not checked";
    EXPECT_TRUE(ways.IsWayLine(0, 0, 6, 1)) << "the line passes above the pillar";
    EXPECT_FALSE(ways.IsWayLine(0, 0, 6, 2));
    EXPECT_EQ(ways.GetLineEndXY(0, 1, 6, 1, false, false), Point(2, 1));
    EXPECT_EQ(ways.GetLineEndXY(0, 0, 6, 0, false, false), Point(5, 0)) << "the end is not checked";
    EXPECT_EQ(ways.GetLineEndXY(0, 0, 6, 1, false, false), Point(6, 1));
    EXPECT_EQ(ways.GetLineEndXY2(0, 1, 3, 1, false, false), Point(2, 1));
    EXPECT_EQ(ways.GetLineEndXY2(3, 1, 3, 1, false, false), Point(3, 1));
    EXPECT_EQ(ways.GetLineEndXY2(0, 1, 40, 1, false, false), Point(6, 1)) << "from outside";

    using Target = std::tuple<int, int, int>;
    EXPECT_EQ(ways.GetTargetXY(0, 0, 2, 0, 2), Target(0, 0, 0));
    EXPECT_EQ(ways.GetTargetXY(0, 0, 6, 0, 3), Target(4, 0, 1));
    EXPECT_EQ(ways.GetTargetXY(0, 0, 6, 0, 1), Target(6, 0, 1));
    EXPECT_EQ(ways.GetTargetXY(0, 1, 5, 1, 4), Target(4, 1, 3)) << "not into the pillar";
}

TEST_F(GridFindWayTest, TheNearestFreeCellIsSearchedInRings) {
    // Each time the found cell is blocked, the search returns the next one in this order.
    std::vector<std::string> rows(5, ".....");
    const Points order = {{3, 2}, {3, 3}, {2, 3}, {1, 2}, {1, 1}, {2, 1}, {3, 1}, {1, 3}, {4, 2}, {4, 4}};
    rows[2][2] = '#';
    for (const auto& [x, y] : order) {
        GridFindWay ways = Load({rows});
        EXPECT_EQ(ways.FindNearestValidPoint(2, 2, 2), Point(x, y));
        rows[y][x] = '#';
    }
    GridFindWay ways = Load({rows});
    EXPECT_EQ(ways.FindNearestValidPoint(2, 2, 1), Point(2, 2)) << "too far";
    EXPECT_EQ(ways.FindNearestValidPoint(0, 0, 9), Point(0, 0));
    EXPECT_EQ(ways.FindNearestValidPoint(-7, 0, 9), Point(0, 0));
}

TEST_F(GridFindWayTest, SearchesFarOutsideTheMapReturnAtOnce) {
    const GridFindWay ways = Load({{"...", "..."}});
    const int numbers[] = {-2147483647 - 1, -70000, 1, 70000, 2147483647};
    for (const int x : numbers)
        for (const int y : numbers)
            for (const int endX : numbers)
                for (const int endY : numbers) {
                    ways.IsWayLine(x, y, endX, endY);
                    ways.GetLineEndXY(x, y, endX, endY, false, true);
                    ways.GetLineEndXY2(x, y, endX, endY, false, true);
                    ways.GetTargetXY(x, y, endX, endY, 2147483647);
                    ways.FindNearestValidPoint(x, y, endX);
                }
}

TEST_F(GridFindWayTest, AMapThatIsNotInTheTableIsReadFromItsMask) {
    GridFindWay ways = MakeFor({{{"........."}}});
    const Drawing map{{"..#", ".b."}};
    ways.LoadData(7, 3, 2, MakeMask(map.Cells()), 5);
    EXPECT_THAT(log.Take(), ElementsAre("[RSceneLogicDatas] TryGetBlocks，找不到对应的场景配置： 7",
                                        "[GridFindWay]LoadData失败，转用旧方式: 7"));
    EXPECT_EQ(FindPath(ways, {0, 0}, {2, 1}), (Points{{0, 0}, {1, 0}, {2, 1}}));

    struct Case {
        int width, height, valued;
        std::string mask, error, complaint;
    };
    const std::string large(100, '\1');
    for (const auto& [width, height, valued, mask, error, complaint] :
         {Case{3, 2, 0, "", "", "valuedCount 错误，A星寻路初始化失败！"}, Case{3, 2, 5, "no Base64", "not valid Base64", ""},
          Case{3, 2, 5, "AAAA", "input .lzma is too short", ""},
          Case{3, 2, 5, ToBase64(std::string(30, '\xff')), "not an LZMA stream", ""},
          Case{3, 2, 5, MakeMask(map.Cells()).substr(0, 20), "broken", ""}, Case{3, 2, 5, MakeMask(large), "too many cells", ""},
          Case{-3, 2, 5, MakeMask(large), "can't have -3 x 2 cells", ""}, Case{32768, 1, 5, "", "can't have", ""},
          Case{30000, 30000, 5, "", "can't have", ""}, Case{3, 3, 5, MakeMask(map.Cells()), "", "格子数据有问题 9 3 3"},
          Case{10, 10, 100, MakeMask(large), "", "防止扩充，10 10"}, Case{10, 10, 70, MakeMask(large), "", ""}}) {
        SCOPED_TRACE(error + complaint);
        log.Clear();
        std::string thrown;
        try {
            ways.LoadData(7, width, height, mask, valued);
        } catch (const std::exception& exception) {
            thrown = exception.what();
        }
        EXPECT_THAT(thrown, testing::HasSubstr(error));
        EXPECT_EQ(thrown.empty(), error.empty());
        EXPECT_TRUE(complaint.empty() || log.Count(complaint) >= 1) << complaint;
        const bool isThere = error.empty() && valued > 0;
        EXPECT_EQ(ways.GetWidth(), isThere ? width : 0);
        EXPECT_EQ(ways.FindWay(0, 0, 1, 0, false, false), isThere);
        EXPECT_TRUE(ways.IsBlock(2, 2) || height > 3) << "cells missing from the mask are obstacles";
    }
}

TEST_F(GridFindWayTest, CellsBeyondTheGivenCountHaveNoWays) {
    GridFindWay ways = MakeFor({});
    ways.LoadData(1, 4, 2, MakeMask(std::string(8, '\1')), 3);    // but there are eight
    EXPECT_EQ(log.Last(), "valuedCount 错误，A星寻路初始化失败！3 3");
    // Cells are created column by column, so the first three are in the first two columns.
    EXPECT_TRUE(ways.FindWay(0, 0, 1, 0, false, false));
    EXPECT_FALSE(ways.FindWay(0, 0, 1, 1, false, false));
}

TEST_F(GridFindWayTest, ASearchAllocatesNothing) {
    GridFindWay ways = Load({std::vector<std::string>(50, std::string(50, '.'))});
    const int before = CountAllocations();
    for (int i = 0; i < 3; ++i) EXPECT_TRUE(ways.FindWay(i, 0, 49, 49, false, false));
    EXPECT_EQ(CountAllocations(), before);
}

// With any input, the object returns a result and stays usable.
TEST_F(GridFindWayTest, WildMapsAreReadOrRefused) {
    Log::SetEnabled(false);
    const int count = Rounds(1000);
    std::mt19937 random(count);
    const Drawing map{{"..#....", ".#..b..", "..h.=.#", "s.W...."}};
    MapTable table;
    for (int scene = 0; scene < 3; ++scene) table.Add(scene, map.Width(), map.Height(), map.Cells());
    const std::string section = table.Section(), mask = *FromBase64(MakeMask(map.Cells()));
    const auto anyNumber = [&] { return static_cast<int>(random() % 6) - 1; };
    int found = 0, refused = 0;
    for (int i = 0; i < count; ++i) {
        RSceneLogicDatas::ReadDataInBuffer(i % 2 ? section : packs::Mutate(section, random));
        GridFindWay ways;
        try {
            // For an unknown scene, the mask is used.
            ways.LoadData(i % 2 ? 9 : 1, map.Width(), map.Height(), ToBase64(i % 2 ? packs::Mutate(mask, random) : mask),
                          CountValued(map.Cells()));
        } catch (const std::exception&) {
            ++refused;
        }
        for (int k = 0; k < 6; ++k) {
            ways.SetBlock(anyNumber(), anyNumber(), anyNumber());
            found += ways.FindWay(anyNumber(), anyNumber(), anyNumber(), anyNumber(), k % 2, k % 3 == 0);
            ways.GenerateInflexPoints(anyNumber());
            for (int point = 0; point < ways.GetPathLenth(); ++point) ways.GetPathPoint(point);
        }
    }
    Log::SetEnabled(true);
    EXPECT_GT(found, count / 10);
    EXPECT_GT(refused, count / 20);
}

// ---- The table with the maps

TEST_F(GridFindWayTest, ErrorsInTheTableAreLogged) {
    const auto complaintAbout = [this](const std::string& section) {
        RSceneLogicDatas::ReadDataInBuffer(section);
        const std::vector<std::string> lines = log.Take();
        return lines.empty() ? "" : lines.size() == 1 ? lines[0] : testing::PrintToString(lines);
    };
    MapTable table;
    table.Add(3, 2, 2, std::string(4, '\1'));
    table.AddRecord(4, 4, 1, 900, 0);     // as large as the first map, but without cells
    table.AddRecord(5, 9000, 1, 8, 0);    // most of its cells are missing
    EXPECT_EQ(complaintAbout(table.Section()), "");
    int sceneId, width, height, valued;
    RSceneLogicDatas::GetMaxSizeSceneInfo(sceneId, width, height, valued);
    EXPECT_THAT((std::vector{sceneId, width, height, valued}), ElementsAre(3, 2, 2, 900));

    table.AddRecord(3, 5, 5, 1, 0);    // the same id again
    EXPECT_EQ(complaintAbout(table.Section()), "[RSceneLogicDatas] UnSerializeSceneInfos，BigBug!!!, sceneId 重复 3, ");
    std::vector<std::uint8_t> blocks(4);
    EXPECT_TRUE(RSceneLogicDatas::TryGetBlocks(3, 2, 2, 4, blocks)) << "the first one stays";

    using packs::ConfigurationBody, packs::Int16, packs::Int32;
    const std::string noScenes = Int16(0) + Int16(18), noMasks = Int32(0);
    EXPECT_EQ(complaintAbout(""), "");
    EXPECT_EQ(complaintAbout(ConfigurationBody({noScenes, noMasks})), "");
    RSceneLogicDatas::GetMaxSizeSceneInfo(sceneId, width, height, valued);
    EXPECT_EQ(width + valued, 0) << "a table without maps is allowed";
    for (const std::string& section : {ConfigurationBody({noScenes, noMasks, "more"}), Int32(2) + Int32(0)})
        EXPECT_THAT(complaintAbout(section), StartsWith("[RGUIDatas] ReadDataInBuffer"));
    EXPECT_THAT(complaintAbout(ConfigurationBody({noScenes + "x", noMasks})),
                StartsWith("[RSceneLogicDatas] UnSerializeSceneInfos"));
    EXPECT_THAT(complaintAbout(ConfigurationBody({Int16(-1) + Int16(18), noMasks})), testing::EndsWith("个数：-1"));
    for (const std::string& masks : {Int32(-1), Int32(1 << 30), Int32(1) + Int32(1 << 30), Int32(1) + Int32(0) + "x"})
        EXPECT_THAT(complaintAbout(ConfigurationBody({noScenes, masks})), StartsWith("[RSceneLogicData] UnSerializeMaskPools"));
}

TEST_F(GridFindWayTest, CellsAreReturnedOnlyForTheRightSizeOfTheMap) {
    MapTable table;
    table.Add(1, 3, 1, std::string(3, '\1'));
    table.AddRecord(2, 4, 1, 3, 0);     // larger than its mask
    table.AddRecord(3, 2, 1, 3, 0);     // smaller
    table.AddRecord(4, 3, 1, 3, 17);    // its mask does not exist
    RSceneLogicDatas::ReadDataInBuffer(table.Section());
    struct Case {
        int scene, width, valued;
        std::size_t room;
        std::string complaint;
    };
    for (const auto& [scene, width, valued, room, complaint] :
         {Case{1, 3, 3, 3, ""}, Case{9, 3, 3, 3, "找不到对应的场景配置： 9"}, Case{1, 3, 3, 2, "blocks容器太小： 1, 2, 3, 1"},
          Case{1, 3, 2, 3, "场景大小与指定的不同： 1, 3, 1, 3, 1"}, Case{2, 4, 3, 4, "地图大小与block大小不一致： 2, 3, 4, 1"},
          Case{3, 2, 3, 2, "blocks溢出： 3, 2, 2, 1"}, Case{4, 3, 3, 3, "地图大小与block大小不一致： 4, 0, 3, 1"}}) {
        std::vector<std::uint8_t> blocks(room);
        EXPECT_EQ(RSceneLogicDatas::TryGetBlocks(scene, width, 1, valued, blocks), complaint.empty());
        EXPECT_EQ(log.Last(), complaint.empty() ? "" : "[RSceneLogicDatas] TryGetBlocks，" + complaint);
        log.Clear();
    }
}

}    // namespace
}    // namespace client
