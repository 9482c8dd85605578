#pragma once

#include <cstdint>
#include <string_view>
#include <tuple>
#include <vector>

#include "core/Client.h"

namespace client {

/// What a cell of a map is, as maps store it. Other numbers count as `Way`.
enum class GridCellType {
    Obstacle,
    Way,
    Safe,
    ObstacleWay,    // ways lead over it, but none ends there
    Water,
    Road,    // preferred
    WaterRipple,
    ClientBlock,
    Tunnel,
    Border,    // like ObstacleWay
    HighArea,
    TriggerArea,
    FlyArea,
    Wall
};

/// Finds ways over the cells of a map, for scripts:
///     local ways = GridFindWay()
///     ways:LoadData(sceneId, width, height, "", walkable)
///     if ways:FindWay(x, y, goalX, goalY) then
///         ways:GenerateInflexPoints(0)
///         for i = 0, ways:GetPathLenth() - 1 do print(ways:GetPathPoint(i)) end
///     end
/// Cells count from 0; those outside the map are blocked. There is room for the largest map from the start, and a search allocates
/// nothing. Games rely on the very points, so the order in which it looks around, and even its 16-bit sums, must stay.
class GridFindWay {
public:
    static void Describe();
    GridFindWay();

    int GetWidth() const { return width; }
    int GetHeight() const { return height; }

    /// Takes the map from the tables of the game or, if they know none like that, from `mask`: its cells as Base64 of a raw LZMA
    /// stream. `valuedCount` is the number of cells that are no `Obstacle`. Throws for a wrong mask; then there is no map.
    void LoadData(int sceneId, int width, int height, std::string_view mask, int valuedCount);

    /// Whether there is a way. `ignoreBlock` lets it begin, end and pass where nobody can stand.
    bool FindWay(int startX, int startY, int endX, int endY, bool ignoreHighArea, bool ignoreBlock);
    /// Turns the way that was found last into points to walk to, one after the other. It ends as soon as the goal is within range.
    void GenerateInflexPoints(int range);
    int GetPathLenth() const { return static_cast<int>(inflexPoints.size()); }
    std::tuple<int, int> GetPathPoint(int index) const;    // 0 is the start

    bool IsBlock(int x, int y, bool ignoreHighArea = false, bool ignoreBlock = false) const;
    /// Whether one can go straight there.
    bool IsWayLine(int x, int y, int endX, int endY, bool ignoreHighArea = false, bool ignoreBlock = false) const;
    /// The last free cell on the way straight to the end, before the first blocked one.
    std::tuple<int, int> GetLineEndXY(int x, int y, int endX, int endY, bool ignoreHighArea, bool ignoreBlock) const;
    /// The free cell on that line which is closest to the end.
    std::tuple<int, int> GetLineEndXY2(int x, int y, int endX, int endY, bool ignoreHighArea, bool ignoreBlock) const;
    /// Where to go to come within range of the end, and the range that is left there.
    std::tuple<int, int, int> GetTargetXY(int x, int y, int endX, int endY, int range) const;
    /// A free cell, looked for in rings around the given one; that one itself when there is none.
    std::tuple<int, int> FindNearestValidPoint(int x, int y, int range) const;

    /// Blocks a cell until `RevertBlock`, or until the next map. With `cell_type` 2 ways may lead over it.
    void SetBlock(int x, int y, int cell_type);
    void RevertBlock(int x, int y);

    int GetCellType_Int(int x, int y) const { return static_cast<int>(GetCellType(x, y)); }
    // Of the map itself, whatever `SetBlock` has changed. The first two are true outside.
    bool IsInSafeArea(int x, int y) const { return !IsInMap(x, y) || Is(x, y, GridCellType::Safe); }
    bool IsHighArea(int x, int y) const { return !IsInMap(x, y) || Is(x, y, GridCellType::HighArea); }
    bool IsWaterWay(int x, int y) const { return IsInMap(x, y) && Is(x, y, GridCellType::Water); }
    bool IsWaterRipple(int x, int y) const { return IsInMap(x, y) && Is(x, y, GridCellType::WaterRipple); }

private:
    /// What a search knows of a cell. Cells that are obstacles have none.
    struct GridCell {
        std::int32_t Parent = -1;    // from where it was reached, as an index into the map
        std::int16_t X = 0, Y = 0;
        std::int16_t G = 0;        // cost from the start; 0: not reached
        std::int16_t Block = 0;    // 1: done with
        std::int16_t isDirty = 0;
        std::int16_t Dir = -1;    // of the step into it
    };
    struct GridPoint {
        int X, Y;
    };
    struct Line;

    void DecodeMask(int width, int height, std::string_view mask);
    void CreateCells(int width, int height, int valuedCount);

    void ResetAStar();
    bool IsInMap(int x, int y) const {
        return static_cast<unsigned>(x) < static_cast<unsigned>(width) &&
               static_cast<unsigned>(y) < static_cast<unsigned>(height);
    }
    std::size_t IndexOf(int x, int y) const { return static_cast<std::size_t>(x) + static_cast<std::size_t>(y) * width; }
    bool Is(int x, int y, GridCellType type) const { return static_cast<GridCellType>(blocks[IndexOf(x, y)]) == type; }
    GridCellType GetCellType(std::size_t index) const;
    GridCellType GetCellType(int x, int y) const { return IsInMap(x, y) ? GetCellType(IndexOf(x, y)) : GridCellType::Obstacle; }
    const GridCell* FindCell(std::int32_t index) const;
    int StepsToMap(int x, int y) const;

    int width = 0, height = 0;
    std::vector<std::uint8_t> blocks;           // a `GridCellType` for each cell of the map
    std::vector<std::uint8_t> dynamicBlocks;    // what `SetBlock` has laid over them
    bool hasDynamicBlocks = false;
    std::vector<std::int32_t> cellsMap;    // for each cell of the map its place in `cells`, or -1
    std::vector<GridCell> cells;
    std::vector<std::int32_t> dirtyCells;    // those that the last search has touched
    std::vector<std::int32_t> openList;      // first in, first out; by index into the map
    int endX = -1, endY = -1;                // of the last search
    std::vector<GridPoint> inflexPoints;     // from the end to the start
};

}    // namespace client
