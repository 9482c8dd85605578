/*
 * Collects the triangles of the ground, tells its height at a point, and turns it into a grid of
 * cells that can be walked on. `Add` sorts each triangle into strips along x, so that `HeightAt`
 * tests only a part of them. `MakeWalkGrid` goes through all triangles: first the ground sets the
 * height and state of each cell, then obstacles block cells relative to that height, and last
 * `BlockSmallAreas` removes enclosed remains. Each step needs the result of the one before.
 */
#include "Ground.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/base/Format.h"
#include "engine/object/ValueType.h"

namespace builder {
namespace {

using engine::Vector2;
using engine::Vector3;

constexpr float waterLevel = 0;
constexpr float steepest = 0.7f;    // height of the ground's normal; about 45 degrees
// Players step over lower obstacles and pass below higher ones.
constexpr float stepHeight = 0.2f, headRoom = 1.8f;

// Smaller areas that are closed all around, such as the inside of a house, are blocked: nobody gets in.
constexpr float smallestArea = 50;    // square metres

// The limits of the client.
constexpr double mostCells = 16e6, longestSide = 32'767;

constexpr char blocked = 0, way = 1;    // the values that path finding knows

constexpr float stripWidth = 8;    // metres
// Negative strips wrap around: x = -1 gives strip -1, stored as 4294967295. Callers take the
// remainder by the number of strips, so far-apart strips can share a list.
std::uint32_t StripAt(float x) { return static_cast<std::uint32_t>(engine::TruncateToInt(std::floor(x / stripWidth))); }

// Flood fill over the four direct neighbours. Cells that touch only at a corner belong to
// different areas.
void BlockSmallAreas(ConfigurationPack::WalkGrid& grid, std::size_t smallest) {
    std::vector<bool> isSeen(grid.cells.size());
    for (std::size_t start = 0; start < grid.cells.size(); ++start) {
        if (isSeen[start] || grid.cells[start] == blocked) continue;
        std::vector<std::size_t> area = {start};
        isSeen[start] = true;
        // `area` is also the queue and grows during the loop, hence the index: `push_back` can
        // invalidate iterators.
        for (std::size_t i = 0; i < area.size(); ++i) {
            const int x = static_cast<int>(area[i]) % grid.width, y = static_cast<int>(area[i]) / grid.width;
            for (const auto& [nextX, nextY] :
                 {std::pair(x + 1, y), std::pair(x - 1, y), std::pair(x, y + 1), std::pair(x, y - 1)}) {
                // Without this check, x + 1 in the last column would be the first cell of the next
                // row.
                if (nextX < 0 || nextY < 0 || nextX >= grid.width || nextY >= grid.height) continue;
                const std::size_t next = nextX + static_cast<std::size_t>(nextY) * grid.width;
                if (isSeen[next] || grid.cells[next] == blocked) continue;
                isSeen[next] = true;
                area.push_back(next);
            }
        }
        if (area.size() < smallest)
            for (const std::size_t cell : area) grid.cells[cell] = blocked;
    }
}

}    // namespace

// Returns the weights of the three corners for a point seen from above. For corners (0, 0), (4,
// 0), (0, 4) and the point (1, 2), `area` is 16 and the weights are 0.25, 0.25 and 0.5. The sign
// of `area` cancels out, so both windings work. Points on an edge are inside.
std::optional<Vector3> BarycentricAt(const std::array<Vector3, 3>& triangle, float x, float z) {
    const auto& [a, b, c] = triangle;
    const float area = (b.x - a.x) * (c.z - a.z) - (c.x - a.x) * (b.z - a.z);
    // Walls have no area from above and would cause a division by almost zero.
    if (std::abs(area) < 1e-6f) return std::nullopt;
    const float second = ((x - a.x) * (c.z - a.z) - (c.x - a.x) * (z - a.z)) / area;
    const float third = ((b.x - a.x) * (z - a.z) - (x - a.x) * (b.z - a.z)) / area;
    if (second < 0 || third < 0 || second + third > 1) return std::nullopt;
    return Vector3(1 - second - third, second, third);
}

void Ground::Add(const engine::Mesh& mesh, const engine::Matrix4& place) {
    std::size_t i = triangles.size();
    AddTriangles(triangles, mesh, place);
    for (; i < triangles.size(); ++i) {
        const auto [left, right] = std::minmax({triangles[i][0].x, triangles[i][1].x, triangles[i][2].x});
        // A metre more on each side, because rounding can put a point just outside the triangle into it.
        const std::uint32_t first = StripAt(left - 1), last = StripAt(right + 1);
        // The unsigned difference stays right across zero: for x from -3 to 9 the strips are -1 to
        // 1, and `last - first` is 2. The second condition keeps a very wide triangle from
        // entering a list twice.
        for (std::uint32_t k = 0; k <= last - first && k < strips.size(); ++k) strips[(first + k) % strips.size()].push_back(i);
    }
}

void Ground::AddTriangles(std::vector<Triangle>& triangles, const engine::Mesh& mesh, const engine::Matrix4& place) {
    // Indices left over after the last full triple are ignored.
    for (std::size_t i = 0; i + 2 < mesh.indices.size(); i += 3) {
        Triangle& triangle = triangles.emplace_back();
        for (int k = 0; k < 3; ++k) triangle[k] = engine::TransformPoint(place, mesh.positions[mesh.indices[i + k]]);
    }
}

std::optional<float> Ground::HeightAt(float x, float z) const {
    std::optional<float> highest;
    // The list can hold triangles from other strips. `BarycentricAt` rejects them, so they cost
    // only time.
    for (const std::uint32_t i : strips[StripAt(x) % strips.size()])
        if (const Triangle& triangle = triangles[i]; const auto weights = BarycentricAt(triangle, x, z)) {
            const float height = glm::dot(*weights, Vector3(triangle[0].y, triangle[1].y, triangle[2].y));
            highest = std::max(highest.value_or(height), height);
        }
    return highest;
}

Vector2 Ground::GetCorner(float cellSize) const {
    if (triangles.empty()) return {};
    Vector2 low(std::numeric_limits<float>::max());
    for (const Triangle& triangle : triangles)
        for (const Vector3& point : triangle) low = glm::min(low, Vector2(point.x, point.z));
    // Rounded down to a multiple of the cell size: with cells of 0.5, 3.7 becomes 3.5 and -3.7
    // becomes -4. The y of the result is the z of the map.
    return glm::floor(low / cellSize) * cellSize;
}

ConfigurationPack::WalkGrid Ground::MakeWalkGrid(int sceneId, float cellSize) const {
    const Vector2 corner = GetCorner(cellSize);
    Vector2 high = corner;
    for (const Triangle& triangle : triangles)
        for (const Vector3& point : triangle) high = glm::max(high, Vector2(point.x, point.z));
    // Computed as doubles and checked before the conversion, so that a huge ground cannot overflow
    // an int. Obstacles do not enlarge the grid.
    const double columns = std::ceil((high.x - corner.x) / cellSize), rows = std::ceil((high.y - corner.y) / cellSize);
    if (std::max(columns, rows) > longestSide || columns * rows > mostCells)
        throw engine::ContentError(
            engine::Format("the ground is too large: {0} x {1} cells, where a map has at most {2} million and {3} a side",
                           columns, rows, mostCells / 1e6, longestSide));
    ConfigurationPack::WalkGrid table{.sceneId = sceneId, .width = static_cast<int>(columns), .height = static_cast<int>(rows)};
    table.cells.assign(static_cast<std::size_t>(table.width) * table.height, blocked);

    // A point on the far edge would get the index `count`, so it is moved into the last cell.
    const auto cellOf = [&](float place, float start, int count) {
        return std::clamp(static_cast<int>((place - start) / cellSize), 0, count - 1);
    };
    // Marks cells without ground. Any real height replaces it, and obstacles at normal heights are
    // far above its head room.
    std::vector<float> heights(table.cells.size(), -1e9f);
    for (const Triangle& triangle : triangles) {
        const auto [left, right] = std::minmax({triangle[0].x, triangle[1].x, triangle[2].x});
        const auto [near, far] = std::minmax({triangle[0].z, triangle[1].z, triangle[2].z});
        // A slope of 45 degrees has 0.707 and passes, one of 50 degrees has 0.643. A normal that
        // points down is negative and counts as steep too.
        const bool isSteep = engine::Normalized(glm::cross(triangle[1] - triangle[0], triangle[2] - triangle[0])).y < steepest;
        for (int y = cellOf(near, corner.y, table.height); y <= cellOf(far, corner.y, table.height); ++y)
            for (int x = cellOf(left, corner.x, table.width); x <= cellOf(right, corner.x, table.width); ++x) {
                const auto weights = BarycentricAt(triangle, corner.x + (x + 0.5f) * cellSize, corner.y + (y + 0.5f) * cellSize);
                if (!weights) continue;
                const float height = glm::dot(*weights, Vector3(triangle[0].y, triangle[1].y, triangle[2].y));
                const std::size_t cell = x + static_cast<std::size_t>(y) * table.width;
                // The highest triangle alone decides: a steep roof blocks the cell even above flat
                // ground. At equal height the earlier triangle stays.
                if (height <= heights[cell]) continue;
                heights[cell] = height;
                table.cells[cell] = isSteep || height < waterLevel ? blocked : way;
            }
    }
    for (const Triangle& triangle : obstacles) {
        // Blocks the cells below points on the triangle. The points are so close together that no cell is missed. Filling the
        // triangle's outline would miss walls, which are only lines when seen from above.
        const float longest = std::max({glm::distance(triangle[0], triangle[1]), glm::distance(triangle[1], triangle[2]),
                                        glm::distance(triangle[2], triangle[0])});
        // With cells of 0.5 and a longest side of 3.1, this gives 16 steps of at most 0.19.
        const int steps = static_cast<int>(longest / (cellSize * 0.4f)) + 1;
        for (int i = 0; i <= steps; ++i)
            for (int k = 0; i + k <= steps; ++k) {
                const Vector3 point = triangle[0] + (triangle[1] - triangle[0]) * (static_cast<float>(i) / steps) +
                                      (triangle[2] - triangle[0]) * (static_cast<float>(k) / steps);
                // `floor` matters just outside the grid: a cast would turn -0.3 into 0 and block a
                // cell at the edge.
                const int x = static_cast<int>(std::floor((point.x - corner.x) / cellSize)),
                          y = static_cast<int>(std::floor((point.z - corner.y) / cellSize));
                if (x < 0 || y < 0 || x >= table.width || y >= table.height) continue;
                const std::size_t cell = x + static_cast<std::size_t>(y) * table.width;
                // On ground at height 2, points between 2.2 and 3.8 block. A high wall blocks
                // through its points in that range.
                if (point.y > heights[cell] + stepHeight && point.y < heights[cell] + headRoom) table.cells[cell] = blocked;
            }
    }
    // Comes last, because obstacles are what closes many areas off. With cells of 0.5, areas below
    // 200 cells are blocked.
    BlockSmallAreas(table, static_cast<std::size_t>(smallestArea / (cellSize * cellSize)));
    return table;
}

}    // namespace builder
