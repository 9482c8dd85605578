/*
 * Searches ways over a map of square cells and answers questions about lines and free cells on it.
 * `LoadData` fills `blocks` with one type per cell, and `CreateCells` numbers the cells that are
 * not obstacles: `cellsMap` leads from a map index to the number, and `cells` holds the search
 * data under that number. `SetBlock` lays temporary obstacles over the map without changing
 * `blocks`. `FindWay` leaves parents in `cells`, `GenerateInflexPoints` turns them into corners
 * and `GetPathPoint` reads these, so they must be called in this order.
 */
#include "scene/ways/GridFindWay.h"

#include <lzma.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <memory>
#include <stdexcept>

#include "core/host/SystemInfos.h"
#include "engine/base/Base64.h"
#include "engine/base/ItemAt.h"
#include "engine/base/Log.h"
#include "engine/object/Describe.h"
#include "scene/data/RSceneLogicDatas.h"

namespace client {
namespace {

// Sixteen times the size for which an error is logged. A wrong size in the data must not exhaust the memory.
constexpr std::int64_t mostCells = 16'000'000;
constexpr int longestSide = 32'767;    // cells store their coordinates in 16 bits
// Needed because a search with `ignoreBlock` may expand the same cell many times.
constexpr int mostExpansions = 1'000'000;
constexpr int mostClosedInARow = 10'000;
constexpr int longestPath = 9'999;    // in cells

constexpr int roadCost = 10, wayCost = 15;    // the cost of any step, also of a diagonal one

struct Step {
    int x, y;
};
// `GridCell::Dir` is an index into this table. The straight steps come first, so straight
// neighbours are queued before diagonal ones.
constexpr Step steps[] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}, {-1, 1}, {1, 1}, {1, -1}, {-1, -1}};

// Uses `double`, as the squares of large distances don't fit into an `int`.
bool IsWithin(double range, double x, double y, double otherX, double otherY) {
    // Comparing squares needs no root. The edge counts as within: for range 5, an offset of (3, 4)
    // gives 25 <= 25.
    return (x - otherX) * (x - otherX) + (y - otherY) * (y - otherY) <= range * range;
}

bool IsObstacle(GridCellType type, bool ignoreHighArea) {
    switch (type) {
        case GridCellType::Obstacle:
        case GridCellType::ObstacleWay:
        case GridCellType::ClientBlock:
        case GridCellType::Border:
            return true;
        case GridCellType::HighArea:
            return !ignoreHighArea;
        default:
            return false;
    }
}

}    // namespace

void GridFindWay::Describe() {
    Description<GridFindWay>("GridFindWay")
        .Constructor([] { return std::make_shared<GridFindWay>(); })
        .Static("IsUseRsceneLogicData", [] { return true; })
        .Property("Width", &GridFindWay::GetWidth)
        .Property("Height", &GridFindWay::GetHeight)
        .Method("LoadData", &GridFindWay::LoadData)
        .Method("FindWay", &GridFindWay::FindWay, false, false)
        .Method("GenerateInflexPoints", &GridFindWay::GenerateInflexPoints)
        .Method("GetPathLenth", &GridFindWay::GetPathLenth)
        .Method("GetPathPoint", &GridFindWay::GetPathPoint)
        .Method("IsBlock", &GridFindWay::IsBlock, false, false)
        .Method("IsWayLine", &GridFindWay::IsWayLine, false, false)
        .Method("GetLineEndXY", &GridFindWay::GetLineEndXY, false, false)
        .Method("GetLineEndXY2", &GridFindWay::GetLineEndXY2, false, false)
        .Method("GetTargetXY", &GridFindWay::GetTargetXY)
        .Method("FindNearestValidPoint", &GridFindWay::FindNearestValidPoint)
        .Method("SetBlock", &GridFindWay::SetBlock, 0)
        .Method("RevertBlock", &GridFindWay::RevertBlock)
        .Method("GetCellType_Int", &GridFindWay::GetCellType_Int)
        .Method("IsInSafeArea", &GridFindWay::IsInSafeArea)
        .Method("IsHighArea", &GridFindWay::IsHighArea)
        .Method("IsWaterWay", &GridFindWay::IsWaterWay)
        .Method("IsWaterRipple", &GridFindWay::IsWaterRipple);
}

// Sizes the arrays for the largest map in advance, so that loading a map normally doesn't have to
// enlarge them.
GridFindWay::GridFindWay() {
    std::int64_t cellCount = 919 * 919, valuedCount = 69'247;
    if (SystemInfos::s_isAssetBundle) {
        int sceneId, largestWidth, largestHeight, mostValued;
        RSceneLogicDatas::GetMaxSizeSceneInfo(sceneId, largestWidth, largestHeight, mostValued);
        cellCount = std::int64_t{largestWidth} * largestHeight;
        if (cellCount > 1000 * 1000)
            Log::Error("[GridFindWay]最大地图超过1000*1000，请检查合理性! {0}， {1}， {2}", sceneId, largestWidth, largestHeight);
        if (mostValued > 100'000) Log::Error("[GridFindWay]最大地图ValuedCount超过 10W，请检查合理性! {0}", mostValued);
        cellCount = std::min(cellCount, mostCells);
        valuedCount = std::min<std::int64_t>(mostValued, cellCount);
    }
    blocks.resize(cellCount);
    cellsMap.resize(cellCount);
    cells.resize(valuedCount);
    dirtyCells.reserve(valuedCount);
    openList.reserve(valuedCount);
}

// ---- The map -----------------------------------------------------------------------------------------------------

void GridFindWay::LoadData(int sceneId, int newWidth, int newHeight, std::string_view mask, int valuedCount) {
    if (!SystemInfos::s_isAssetBundle) return;
    width = height = 0;    // if this fails halfway, there is no map, rather than a mixture of two
    // The mask is decoded only if the logic data can't supply the blocks. A bad mask throws, and
    // width and height are still 0 then.
    if (!RSceneLogicDatas::TryGetBlocks(sceneId, newWidth, newHeight, valuedCount, blocks)) {
        Log::Error("[GridFindWay]LoadData失败，转用旧方式: {0}", sceneId);
        if (valuedCount <= 0) return Log::Error("valuedCount 错误，A星寻路初始化失败！");
        DecodeMask(newWidth, newHeight, mask);
    }
    CreateCells(newWidth, newHeight, valuedCount);
}

// The mask is Base64 text. Decoded, it starts with five bytes of LZMA properties, followed
// directly by the raw stream without a field for the unpacked size. The output is one byte per
// cell.
void GridFindWay::DecodeMask(int newWidth, int newHeight, std::string_view mask) {
    constexpr std::size_t headSize = 5;
    // Negative sides must be refused before the conversion to `std::size_t`, which would make them
    // huge. The sides are limited one by one too: 1 x 16'000'000 passes the test of the product,
    // but would not fit into 16-bit coordinates.
    if (newWidth < 0 || newHeight < 0 || newWidth > longestSide || newHeight > longestSide ||
        std::int64_t{newWidth} * newHeight > mostCells)
        throw std::invalid_argument(Format("A map can't have {0} x {1} cells", newWidth, newHeight));
    const std::optional<std::string> input = FromBase64(mask);
    if (!input) throw std::invalid_argument("The mask is not valid Base64");
    if (input->size() < headSize) throw std::invalid_argument("input .lzma is too short");
    const std::size_t cellCount = static_cast<std::size_t>(newWidth) * static_cast<std::size_t>(newHeight);
    if (blocks.size() < cellCount) {
        Log::Error("[GridFindWay] LoadData，内存严重问题!!! 请预先构建一个足够大的数，防止扩充，{0} {1}", newWidth, newHeight);
        blocks.resize(cellCount);
    }

    const auto* bytes = reinterpret_cast<const std::uint8_t*>(input->data());
    lzma_filter filters[] = {{LZMA_FILTER_LZMA1, nullptr}, {LZMA_VLI_UNKNOWN, nullptr}};
    if (lzma_properties_decode(filters, nullptr, bytes, headSize) != LZMA_OK)
        throw std::invalid_argument("The mask is not an LZMA stream");
    // Without an allocator, liblzma gets the options from `malloc`, so `free` must release them,
    // also when an exception is thrown below.
    const std::unique_ptr<lzma_options_lzma, decltype(&std::free)> options(static_cast<lzma_options_lzma*>(filters[0].options),
                                                                           &std::free);
    // Limits the memory for the dictionary: matches can't reach back farther than the size of the output.
    options->dict_size = std::min(options->dict_size, static_cast<std::uint32_t>(std::max<std::size_t>(blocks.size(), 4096)));
    std::size_t inputEnd = headSize, cellEnd = 0;
    // All of `blocks` is offered as output, not just `cellCount` bytes. A mask with more cells
    // than the map is therefore only logged as long as it fits, and the surplus is not used.
    const lzma_ret result =
        lzma_raw_buffer_decode(filters, nullptr, bytes, &inputEnd, input->size(), blocks.data(), &cellEnd, blocks.size());
    if (result == LZMA_BUF_ERROR) throw std::invalid_argument("The mask has too many cells");
    if (result != LZMA_OK) throw std::invalid_argument("The mask is broken");
    if (cellEnd == cellCount) return;
    Log::Error("[GridFindWay] LoadData，严重Bug!!!，格子数据有问题 {0} {1} {2}", blocks.size(), newWidth, newHeight);
    if (cellEnd < cellCount) std::fill(blocks.begin() + cellEnd, blocks.begin() + cellCount, 0);    // drops those of the old map
}

void GridFindWay::CreateCells(int newWidth, int newHeight, int valuedCount) {
    // Switched off before the cells are numbered, so that the numbers depend on the map alone.
    hasDynamicBlocks = false;
    // Clearing the list is enough, as the loop below writes every cell that it numbers anew and so
    // drops the old search data.
    dirtyCells.clear();
    endX = endY = -1;
    const std::size_t cellCount = static_cast<std::size_t>(newWidth) * static_cast<std::size_t>(newHeight);
    const auto complain = [](auto first, auto second) {
        Log::Error("[GridFindWay] LoadData，GridCell 内存严重问题!!! 请预先构建一个足够大的数，防止扩充，{0} {1}", first, second);
    };
    if (cellsMap.size() < cellCount) {
        complain(newWidth, newHeight);
        cellsMap.resize(cellCount);
    }
    // A negative count becomes 0, and one that is too large is cut to the size of the map, so a
    // wrong count can't demand excessive memory.
    const std::size_t wanted = std::min(static_cast<std::size_t>(std::max(valuedCount, 0)), cellCount);
    if (cells.size() < wanted) {
        complain(cells.size(), valuedCount);
        cells.resize(wanted);
        dirtyCells.reserve(wanted);
        openList.reserve(wanted);
    }
    width = newWidth;
    height = newHeight;
    // -1 marks a cell without a number. The loop below skips obstacles, so numbers of the old map
    // would otherwise remain there.
    std::fill_n(cellsMap.begin(), cellCount, -1);
    std::size_t count = 0;
    for (int x = 0; x < width; ++x)
        for (int y = 0; y < height; ++y) {
            if (Is(x, y, GridCellType::Obstacle)) continue;
            // `cells` may be larger than `valuedCount`, so its real size is the limit. After this
            // return, cells without a number keep -1 and `FindWay` can't enter them.
            if (count == cells.size())
                return Log::Error("valuedCount 错误，A星寻路初始化失败！{0} {1}", valuedCount, cells.size());
            // Numbers run column by column: in a 2 x 2 map with an obstacle at (0, 1), the cell
            // (0, 0) gets 0, (1, 0) gets 1 and (1, 1) gets 2.
            cellsMap[IndexOf(x, y)] = static_cast<std::int32_t>(count);
            cells[count++] = {.X = static_cast<std::int16_t>(x), .Y = static_cast<std::int16_t>(y)};
        }
}

// A dynamic block wins over the map; 0 means that there is none. `dynamicBlocks` may be read only
// while `hasDynamicBlocks` is set, since before that it may be too small or hold blocks of an
// earlier map.
GridCellType GridFindWay::GetCellType(std::size_t index) const {
    if (hasDynamicBlocks && dynamicBlocks[index] != 0)
        return dynamicBlocks[index] == 1 ? GridCellType::Obstacle : GridCellType::ObstacleWay;
    return static_cast<GridCellType>(blocks[index]);
}

// Cells outside the map are blocked whatever the flags say. Inside it, `ignoreBlock` lifts every
// obstacle, including high areas.
bool GridFindWay::IsBlock(int x, int y, bool ignoreHighArea, bool ignoreBlock) const {
    return !IsInMap(x, y) || (!ignoreBlock && IsObstacle(GetCellType(IndexOf(x, y)), ignoreHighArea));
}

void GridFindWay::SetBlock(int x, int y, int cell_type) {
    // The first block after loading a map prepares the layer and removes what an earlier map left
    // in it.
    if (!hasDynamicBlocks) {
        const std::size_t cellCount = static_cast<std::size_t>(width) * static_cast<std::size_t>(height);
        if (dynamicBlocks.size() < cellCount) {
            if (!dynamicBlocks.empty())
                Log::Error("[GridFindWay] dynamicBlocks，请预先构建一个足够大的数，防止扩充，{0} {1}", width, height);
            dynamicBlocks.resize(cellCount);
        }
        std::fill(dynamicBlocks.begin(), dynamicBlocks.end(), 0);
        hasDynamicBlocks = true;
    }
    // Only 2 stores an `ObstacleWay`; any other value, also 0, stores an `Obstacle`.
    if (IsInMap(x, y)) dynamicBlocks[IndexOf(x, y)] = cell_type == 2 ? 2 : 1;
}

// Removes only the dynamic block, so the type from the map shows again.
void GridFindWay::RevertBlock(int x, int y) {
    if (hasDynamicBlocks && IsInMap(x, y)) dynamicBlocks[IndexOf(x, y)] = 0;
}

// ---- The search --------------------------------------------------------------------------------------------------

void GridFindWay::ResetAStar() {
    openList.clear();
    for (const std::int32_t dirty : dirtyCells) cells[dirty] = {.X = cells[dirty].X, .Y = cells[dirty].Y};
    dirtyCells.clear();
}

// Expands cells in the order in which they were queued; `openList` is not sorted by cost. The
// search stops as soon as it reaches the end, so the way need not be the cheapest. Each cell
// reached stores its predecessor in `Parent` and the step into it in `Dir`.
bool GridFindWay::FindWay(int startX, int startY, int newEndX, int newEndY, bool ignoreHighArea, bool ignoreBlock) {
    // A call refused before `ResetAStar` leaves `endX`, `endY` and the cells alone, so the result
    // of the previous search remains.
    if ((startX == newEndX && startY == newEndY) || IsBlock(startX, startY, ignoreHighArea, ignoreBlock) ||
        IsBlock(newEndX, newEndY, ignoreHighArea, ignoreBlock))
        return false;
    const auto start = static_cast<std::int32_t>(IndexOf(startX, startY)),
               end = static_cast<std::int32_t>(IndexOf(newEndX, newEndY));
    if (cellsMap[start] < 0) return false;    // an obstacle of the map, maybe one that `SetBlock` made passable
    endX = newEndX;
    endY = newEndY;
    ResetAStar();

    // Must be called for each cell that is changed, or its cost and parent would leak into the
    // next search. `isDirty` prevents double entries.
    const auto touch = [this](std::int32_t number) {
        if (!std::exchange(cells[number].isDirty, 1)) dirtyCells.push_back(number);
    };
    // With `ignoreBlock`, finished cells are opened again when a cheaper way to them is found. When the 16-bit costs have
    // overflowed, a "cheaper" way may be a longer one, and cells could become the parents of their own parents. So no cell is
    // opened again from then on.
    bool isReopening = ignoreBlock;
    std::size_t next = 0;    // index in `openList`
    std::int32_t current = start;
    for (int expansion = 0; expansion < mostExpansions; ++expansion) {
        GridCell& from = cells[cellsMap[current]];
        from.Block = 1;
        touch(cellsMap[current]);
        for (int direction = 0; direction < static_cast<int>(std::size(steps)); ++direction) {
            const int x = from.X + steps[direction].x, y = from.Y + steps[direction].y;
            if (!IsInMap(x, y)) continue;
            const std::int32_t index = current + steps[direction].x + steps[direction].y * width;
            const std::int32_t number = cellsMap[index];
            if (number < 0) continue;
            GridCell& to = cells[number];
            // The start is never opened again. It would get a `Parent`, and the walk back from the
            // end would run past it.
            if (to.Block && (!isReopening || index == start)) continue;
            const GridCellType type = GetCellType(index);
            // This list is shorter than the one in `IsObstacle`: the search passes through
            // `ObstacleWay` and `Border` cells at `wayCost`. `ignoreBlock` does not lift the types
            // named here.
            if (type == GridCellType::Obstacle || type == GridCellType::ClientBlock ||
                (type == GridCellType::HighArea && !ignoreHighArea))
                continue;
            touch(number);
            const auto cost = static_cast<std::int16_t>(from.G + (type == GridCellType::Road ? roadCost : wayCost));
            // Every step costs more than 0, so a lower sum means an overflow: 3'276 road steps
            // cost 32'760, and another step for 15 makes 32'775, which is stored as -32'761.
            if (cost < from.G) {
                isReopening = false;
                if (to.Block) continue;
            }
            if (index != end) {
                // A cost of 0 means that the cell has none yet. A cheaper way queues the cell once
                // more, and its older entry stays in the list.
                if (to.G != 0 && to.G <= cost) continue;
                to.G = cost;
                openList.push_back(index);
            }
            to.Parent = current;
            to.Dir = static_cast<std::int16_t>(direction);
            if (index == end) return true;
        }
        int closedCount = 0;
        // Takes the next cell that is not closed, and gives up at the end of the list or after
        // 10'000 closed entries in a row. With `ignoreBlock`, closed cells are taken too, so that
        // a reopened cell can pass on its lower cost.
        do {
            if (next == openList.size() || closedCount++ == mostClosedInARow) return false;
            current = openList[next++];
        } while (cells[cellsMap[current]].Block && !ignoreBlock);
    }
    return false;
}

// Takes a map index, as stored in `Parent`, not a cell number. The null result ends the walks
// along the parents.
const GridFindWay::GridCell* GridFindWay::FindCell(std::int32_t index) const {
    return index < 0 || cellsMap[index] < 0 ? nullptr : &cells[cellsMap[index]];
}

void GridFindWay::GenerateInflexPoints(int range) {
    inflexPoints.clear();
    const GridCell* cell = IsInMap(endX, endY) ? FindCell(static_cast<std::int32_t>(IndexOf(endX, endY))) : nullptr;
    if (!cell) return;
    // Cuts off the part of the way within `range` of the end. With range 2 and a straight way to
    // (10, 0), the walk passes (9, 0) and stays at (8, 0), as (7, 0) is 3 away.
    for (int i = 0; i < longestPath && range >= 1; ++i) {
        const GridCell* parent = FindCell(cell->Parent);
        if (!parent || !IsWithin(range, parent->X, parent->Y, endX, endY)) break;
        cell = parent;
    }
    int direction = -1;
    for (int i = 0; i < longestPath && cell; ++i) {
        // `Dir` is the step into a cell, so a change shows a turn. On the way (0, 0), (1, 0), (2,
        // 0), (2, 1), this lists the end (2, 1) and the corner (2, 0), but not (1, 0).
        if (cell->Dir != direction) inflexPoints.push_back({cell->X, cell->Y});
        direction = cell->Dir;
        cell = FindCell(cell->Parent);
    }

    // Removes a corner if the next one can be reached in a straight line without it.
    for (std::size_t i = 0; i + 2 < inflexPoints.size();) {
        const GridPoint from = inflexPoints[i], to = inflexPoints[i + 2];
        const bool isFree = IsWayLine(from.X, from.Y, to.X, to.Y);
        // Only marks the point, so the indices stay valid during the loop. Going on at `i + 2`
        // keeps both neighbours of a removed corner, so each line found free joins two points that
        // remain.
        if (isFree) inflexPoints[i + 1].X = -1;
        i += isFree ? 2 : 1;
    }
    std::erase_if(inflexPoints, [](const GridPoint& point) { return point.X < 0; });
}

std::tuple<int, int> GridFindWay::GetPathPoint(int index) const {
    CheckIndex(index, inflexPoints.size());
    // The points are stored from the end to the start, so index 0 reads the last one: of three
    // points, it gives element 2.
    const GridPoint& point = inflexPoints[inflexPoints.size() - 1 - index];
    return {point.X, point.Y};
}

// ---- Lines and rings ---------------------------------------------------------------------------------------------

/// A straight line, divided into steps of one cell's length.
struct GridFindWay::Line {
    Line(int x, int y, int endX, int endY)
        : start(x, y), direction(Normalized(Vector2(endX, endY) - start)), length(glm::distance(start, Vector2(endX, endY))) {}

    GridPoint At(std::int64_t step) const {
        // Clamped so that the result fits into an `int`. Far outside the map, the exact cell does not matter.
        const Vector2 place = glm::clamp(start + direction * static_cast<float>(step), -1e6f, 1e6f);
        // Rounds halves to the even neighbour.
        return {static_cast<int>(std::lrint(place.x)), static_cast<int>(std::lrint(place.y))};
    }

    Vector2 start, direction;
    float length;
};

bool GridFindWay::IsWayLine(int x, int y, int lineEndX, int lineEndY, bool ignoreHighArea, bool ignoreBlock) const {
    if (IsBlock(lineEndX, lineEndY, ignoreHighArea, ignoreBlock)) return false;
    const Line line(x, y, lineEndX, lineEndY);
    // From (0, 0) to (3, 4) the length is 5, and the steps 1 to 4 test (1, 1), (1, 2), (2, 2) and
    // (2, 3). The start is not tested.
    for (int step = 1; step < line.length; ++step) {
        const GridPoint cell = line.At(step);
        if (IsBlock(cell.X, cell.Y, ignoreHighArea, ignoreBlock)) return false;
    }
    return true;
}

std::tuple<int, int> GridFindWay::GetLineEndXY(int x, int y, int lineEndX, int lineEndY, bool ignoreHighArea,
                                               bool ignoreBlock) const {
    const Line line(x, y, lineEndX, lineEndY);
    GridPoint target{x, y};
    // Stops at the first blocked cell and keeps the one before it, or the start if there is none.
    // A free line from (0, 0) to (4, 0) has the steps 1 to 3 and gives (3, 0).
    for (int step = 1; step < line.length; ++step) {
        const GridPoint cell = line.At(step);
        if (IsBlock(cell.X, cell.Y, ignoreHighArea, ignoreBlock)) break;
        target = cell;
    }
    return {target.X, target.Y};
}

std::tuple<int, int> GridFindWay::GetLineEndXY2(int x, int y, int lineEndX, int lineEndY, bool ignoreHighArea,
                                                bool ignoreBlock) const {
    // Runs from the far end back to (x, y), so the first free cell is the farthest one. Cells
    // between it and (x, y) may be blocked.
    const Line line(lineEndX, lineEndY, x, y);
    for (std::int64_t step = 0; static_cast<float>(step) < line.length;) {
        const GridPoint cell = line.At(step);
        if (!IsBlock(cell.X, cell.Y, ignoreHighArea, ignoreBlock)) return {cell.X, cell.Y};
        // Jumps over the stretch outside the map, less one step for rounding. On a 100 x 100 map,
        // going left from (150, 50), `StepsToMap` gives 51; the jump of 50 leads to (100, 50), and
        // the next step to (99, 50). Inside the map the difference is -1, hence the minimum of 1.
        step += std::max(1, StepsToMap(cell.X, cell.Y) - 1);
    }
    return {x, y};
}

std::tuple<int, int, int> GridFindWay::GetTargetXY(int x, int y, int lineEndX, int lineEndY, int range) const {
    // Also ensures that the walk below can't run past (x, y), as the line is longer than `range`
    // from here on.
    if (IsWithin(range, x, y, lineEndX, lineEndY)) return {x, y, 0};
    const Line line(lineEndX, lineEndY, x, y);
    GridPoint target{lineEndX, lineEndY};
    int targetRange = range;
    // Walks from the line's end towards (x, y) over free cells and returns the range that is left.
    // With range 5 and no obstacle, the target is 4 steps from the end and 1 is left. If the first
    // step is blocked, the result is the end with the full range.
    for (int step = 1; step < range; ++step) {
        const GridPoint cell = line.At(step);
        if (IsBlock(cell.X, cell.Y)) break;
        target = cell;
        --targetRange;
    }
    return {target.X, target.Y, targetRange};
}

// The larger of the distances along the two axes, as a diagonal step shortens both; 0 inside the
// map. Uses 64 bits because the lowest `int` can't be negated.
int GridFindWay::StepsToMap(int x, int y) const {
    const std::int64_t column = x, row = y;
    const std::int64_t count = std::max({-column, column - width + 1, -row, row - height + 1, std::int64_t{0}});
    return static_cast<int>(std::min<std::int64_t>(count, std::numeric_limits<int>::max()));
}

// Tests eight cells at each distance, straight and diagonal, so (x + 2, y + 1) is never
// considered. If none is free, the result is the given point, although it is blocked.
std::tuple<int, int> GridFindWay::FindNearestValidPoint(int x, int y, int range) const {
    if (!IsBlock(x, y)) return {x, y};
    constexpr Step ring[] = {{1, 0}, {1, 1}, {0, 1}, {-1, 0}, {-1, -1}, {0, -1}, {1, -1}, {-1, 1}};
    // Skips the rings that don't touch the map.
    const std::int64_t first = std::max(1, StepsToMap(x, y)), last = std::min<std::int64_t>(range, first + width + height);
    for (std::int64_t i = first; i <= last; ++i)
        for (const Step& step : ring) {
            const std::int64_t column = x + step.x * i, row = y + step.y * i;
            // The 64-bit sums may not fit into an `int`, so they are checked before the
            // conversion.
            if (std::min(column, row) < 0 || std::max(column, row) > longestSide) continue;
            if (!IsBlock(static_cast<int>(column), static_cast<int>(row)))
                return {static_cast<int>(column), static_cast<int>(row)};
        }
    return {x, y};
}

}    // namespace client
