#pragma once

#include <cstdint>
#include <string_view>
#include <tuple>
#include <vector>

#include "core/Client.h"

namespace client {

/// The type of a cell, as stored in maps. Unknown numbers are treated like `Way`.
enum class GridCellType {
    Obstacle,
    Way,
    Safe,
    ObstacleWay,    // ways may cross it, but not end there
    Water,
    Road,    // preferred
    WaterRipple,
    ClientBlock,
    Tunnel,
    Border,    // like `ObstacleWay`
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
/// Coordinates start at 0; cells outside the map are blocked. Memory for the largest map is allocated at the start, so a search
/// allocates nothing. Games rely on the exact points of a way, so the order of the search and even its 16-bit costs must not
/// change.
class GridFindWay {
public:
    static void Describe();
    GridFindWay();

    int GetWidth() const { return width; }
    int GetHeight() const { return height; }

    /// Loads the map from the game's tables or, if these have no matching map, from `mask`: the cells as a raw LZMA stream in
    /// Base64. `valuedCount` is the number of cells that are not `Obstacle`. Throws if the mask is wrong; then there is no map.
    void LoadData(int sceneId, int width, int height, std::string_view mask, int valuedCount);

    /// Whether there is a way. With `ignoreBlock` it may start and end on cells that can otherwise only be crossed, such as
    /// `ObstacleWay`.
    bool FindWay(int startX, int startY, int endX, int endY, bool ignoreHighArea, bool ignoreBlock);
    /// Turns the last way found into a list of points to walk to. The list ends as soon as the goal is within `range`.
    void GenerateInflexPoints(int range);
    int GetPathLenth() const { return static_cast<int>(inflexPoints.size()); }
    std::tuple<int, int> GetPathPoint(int index) const;    // 0 is the start

    bool IsBlock(int x, int y, bool ignoreHighArea = false, bool ignoreBlock = false) const;
    /// Whether the straight line to the end is free.
    bool IsWayLine(int x, int y, int endX, int endY, bool ignoreHighArea = false, bool ignoreBlock = false) const;
    /// The last free cell on the straight line to the end, before the first blocked one.
    std::tuple<int, int> GetLineEndXY(int x, int y, int endX, int endY, bool ignoreHighArea, bool ignoreBlock) const;
    /// Like `GetLineEndXY`, but returns the free cell closest to the end, even if cells before it are blocked.
    std::tuple<int, int> GetLineEndXY2(int x, int y, int endX, int endY, bool ignoreHighArea, bool ignoreBlock) const;
    /// The cell to go to in order to be within `range` of the end, and the part of the range that is left there.
    std::tuple<int, int, int> GetTargetXY(int x, int y, int endX, int endY, int range) const;
    /// Searches for a free cell in rings around the given one, which is returned if there is none.
    std::tuple<int, int> FindNearestValidPoint(int x, int y, int range) const;

    /// Blocks a cell until `RevertBlock` or the next map. With `cell_type` 2, ways may still cross it.
    void SetBlock(int x, int y, int cell_type);
    void RevertBlock(int x, int y);

    int GetCellType_Int(int x, int y) const { return static_cast<int>(GetCellType(x, y)); }
    // These use the map itself, without the changes of `SetBlock`. The first two are true outside the map.
    bool IsInSafeArea(int x, int y) const { return !IsInMap(x, y) || Is(x, y, GridCellType::Safe); }
    bool IsHighArea(int x, int y) const { return !IsInMap(x, y) || Is(x, y, GridCellType::HighArea); }
    bool IsWaterWay(int x, int y) const { return IsInMap(x, y) && Is(x, y, GridCellType::Water); }
    bool IsWaterRipple(int x, int y) const { return IsInMap(x, y) && Is(x, y, GridCellType::WaterRipple); }

private:
    /// The state of a cell in a search. Obstacles have none.
    struct GridCell {
        std::int32_t Parent = -1;    // the previous cell of the way, as an index into the map
        std::int16_t X = 0, Y = 0;
        std::int16_t G = 0;        // cost from the start; 0: not reached
        std::int16_t Block = 0;    // 1: finished
        std::int16_t isDirty = 0;
        std::int16_t Dir = -1;    // direction of the step into this cell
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
    std::vector<std::uint8_t> dynamicBlocks;    // changes made by `SetBlock`
    bool hasDynamicBlocks = false;
    std::vector<std::int32_t> cellsMap;    // index in `cells` for each cell of the map, or -1
    std::vector<GridCell> cells;
    std::vector<std::int32_t> dirtyCells;    // changed by the last search
    std::vector<std::int32_t> openList;      // a queue of indices into the map
    int endX = -1, endY = -1;                // goal of the last search
    std::vector<GridPoint> inflexPoints;     // from the end to the start
};

}    // namespace client
