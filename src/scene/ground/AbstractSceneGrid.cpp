/*
 * Keeps a list of cells, which the derived class owns, and draws it with meshes of limited size.
 * Each segment of the grid has a coloured surface mesh with a collider and an outline mesh, at the
 * same index in `cellMeshes` and `outlineMeshes`. `Resize` and `FitToGround` change the cells and
 * then build all meshes again, while colours and the heights of single cells are written into the
 * existing vertices. This works only as long as `BuildMesh` adds vertices in the order that
 * `Segment::VertexOf` computes.
 */
#include "scene/ground/AbstractSceneGrid.h"

#include "engine/graphics/components/MeshRenderer.h"
#include "engine/object/Describe.h"
#include "engine/physics/MeshCollider.h"
#include "engine/physics/Physics.h"

namespace client {

/// The cells in one mesh.
struct AbstractSceneGrid::Segment {
    int x, y;    // position among the segments
    // The place in `cellMeshes` and `outlineMeshes`. It has to match the order in which
    // `UpdateMesh` appends the meshes.
    int index;
    // The ends are exclusive and cut off at the edge of the grid, so the last segments can be
    // smaller than the others.
    int firstRow, endRow, firstColumn, endColumn;

    int CountCells() const { return (endRow - firstRow) * (endColumn - firstColumn); }
    /// The index of the first of a cell's four vertices.
    int VertexOf(int row, int column) const { return 4 * ((row - firstRow) * (endColumn - firstColumn) + column - firstColumn); }
    // The column runs fastest, as `VertexOf` expects. In the first segment of a grid with at least
    // 64 columns, cell (1, 2) comes after 66 others and has the vertices 264 to 267.
    template <class Visit>
    void ForEachCell(Visit visit) const {
        for (int row = firstRow; row < endRow; row++)
            for (int column = firstColumn; column < endColumn; column++) visit(row, column);
    }
};

// Cells and meshes are not listed here: the derived class holds the cells, and `Initialize`
// creates what is missing.
void AbstractSceneGrid::Describe() {
    Description<AbstractSceneGrid>("Zolten.AbstractSceneGrid")
        .Base<Component>()
        .Stored("row", &AbstractSceneGrid::row)
        .Stored("column", &AbstractSceneGrid::column)
        .Stored("cellSize", &AbstractSceneGrid::cellSize)
        .Stored("baseHeight", &AbstractSceneGrid::baseHeight)
        .Stored("groundMask", &AbstractSceneGrid::groundMask)
        .Stored("editing", &AbstractSceneGrid::editing);
}

void AbstractSceneGrid::Initialize() {
    // The list must have exactly `row` * `column` cells. Otherwise `ResizeData` fills it up, with
    // 32 in place of a size that is still 0.
    if (GetCells().empty() || GetCells().size() != static_cast<std::size_t>(row) * static_cast<std::size_t>(column))
        ResizeData(row == 0 ? 32 : row, column == 0 ? 32 : column);
    BuildMissingMeshes();
    SetGridVisible(editing);
}

SceneObject& AbstractSceneGrid::GetGridRoot() {
    if (gridRoot) return *gridRoot;
    // A root that already exists under this name is taken over instead of adding a second one.
    gridRoot = owner.Find("SceneGridRoot");
    if (!gridRoot) gridRoot = &SceneObject::Create("SceneGridRoot", &owner);
    Transform& place = gridRoot->GetTransform();
    // The vertices are relative to the grid's object, so the root between them must not add a
    // shift, turn or scale.
    place.SetLocalPosition({});
    place.SetLocalRotation(noRotation);
    place.SetLocalScale({1, 1, 1});
    return *gridRoot;
}

void AbstractSceneGrid::SetGridVisible(bool isVisible) const {
    if (gridRoot) gridRoot->SetActive(isVisible);
}

void AbstractSceneGrid::Resize(int newRow, int newColumn) {
    ResizeData(newRow, newColumn);
    UpdateMesh();
}

void AbstractSceneGrid::Resize(int offsetX, int offsetY, int offsetR, int offsetC) {
    // Cell (0, 0) always lies at the object's origin, so new rows in front require the object to
    // move back. With `offsetX` = 2 and cells 0.5 wide it moves by -1 along x, and the old first
    // row, now row 2, stays where it was.
    if (offsetX != 0 || offsetY != 0) {
        std::vector<SceneObject*> others = owner.GetChildren();
        // The root stays attached because its meshes belong to the grid. The other children are
        // detached during the move, so that it doesn't carry them along.
        std::erase(others, gridRoot.Get());
        for (SceneObject* child : others) child->SetParent(nullptr);
        GetTransform().Translate({-cellSize.x * static_cast<float>(offsetX), 0, -cellSize.y * static_cast<float>(offsetY)}, true);
        for (SceneObject* child : others) child->SetParent(&owner);
    }
    ResizeData(row + offsetX + offsetR, column + offsetY + offsetC, offsetX, offsetY);
    UpdateMesh();
}

// Changes only the cells, not the meshes. Cells outside the new size are destroyed with the old
// list. The others are moved by their pointers, so their addresses stay valid.
void AbstractSceneGrid::ResizeData(int newRow, int newColumn, int offsetX, int offsetY) {
    newRow = std::max(newRow, 0);
    newColumn = std::max(newColumn, 0);
    CellList old = std::move(GetCells());
    CellList cells;
    cells.reserve(static_cast<std::size_t>(newRow) * static_cast<std::size_t>(newColumn));
    for (int x = 0; x < newRow; x++)
        for (int y = 0; y < newColumn; y++) {
            // `row` and `column` still hold the old size here. With `offsetX` = 1, the new row 0
            // looks for the old row -1 and gets new cells, while the new row 1 takes over the old
            // row 0.
            const int oldRow = x - offsetX, oldColumn = y - offsetY;
            const bool isOld = oldRow >= 0 && oldRow < row && oldColumn >= 0 && oldColumn < column;
            const std::size_t index = isOld ? static_cast<std::size_t>(oldColumn) + static_cast<std::size_t>(oldRow) * column : 0;
            // The second check covers an old list with fewer cells than its size promises, such as
            // an empty one.
            cells.push_back(isOld && index < old.size() ? std::move(old[index]) : CreateCell());
        }
    GetCells() = std::move(cells);
    row = newRow;
    column = newColumn;
}

void AbstractSceneGrid::FitToGround() {
    if (GetCells().empty()) return;
    Physics::SyncTransforms();
    const Vector3 origin = GetTransform().GetPosition();
    // Neighbouring cells share their corners, so each height is measured once.
    std::vector<float> heights;
    // There is one more corner than cells in each direction, hence `<=`. The heights are stored
    // relative to the object, as the vertices are.
    for (int x = 0; x <= row; x++)
        for (int y = 0; y <= column; y++)
            heights.push_back(
                PickHeight(origin.x + cellSize.x * static_cast<float>(x), origin.z + cellSize.y * static_cast<float>(y)) -
                origin.y);
    for (int x = 0; x < row; x++)
        for (int y = 0; y < column; y++) {
            AbstractSceneCell& cell = *GetCell(x, y);
            // A row of corners has `column` + 1 entries. With 3 columns, cell (1, 2) starts at 2 +
            // 1 * 4 = 6. Its other corners are 7 in the next column, and 10 and 11 in the next
            // row.
            const float* const corner = &heights[static_cast<std::size_t>(y + x * (column + 1))];
            cell.heightLT = corner[0];
            cell.heightLB = corner[1];
            cell.heightRT = corner[column + 1];
            cell.heightRB = corner[column + 2];
        }
    UpdateMesh();
}

// Both arguments are world coordinates, and `y` runs along the z axis. The result is a height in
// the world, so `baseHeight` is one too.
float AbstractSceneGrid::PickHeight(float x, float y) const {
    // Shared by all grids and kept at its grown size, so that measuring thousands of corners
    // doesn't allocate each time. Calls must not overlap.
    static std::vector<RayHit> hits(16);
    std::size_t count = 0;
    while ((count = static_cast<std::size_t>(Physics::RaycastAll({{x, 10000, y}, -up}, hits, 100000, groundMask))) == hits.size())
        hits.resize(2 * hits.size());    // the list was full, so there may be more hits
    float highest = -Physics::unlimited;
    for (RayHit& hit : std::span(hits).first(count)) {
        // The grid's own meshes don't count as ground.
        const SceneObject* const parent = hit.collider->owner.GetParent();
        // Only the direct parent is compared. This also leaves out colliders on other direct
        // children of the grid's object.
        if (parent != &owner && (!parent || parent != gridRoot)) highest = std::max(highest, hit.point.y);
        // The list outlives the call and should not go on referring to colliders.
        hit.collider = nullptr;
    }
    return highest == -Physics::unlimited ? baseHeight : highest;
}

AbstractSceneCell* AbstractSceneGrid::GetCell(int cellRow, int cellColumn) {
    // The column needs its own check: with 10 columns, (0, 10) would otherwise yield cell (1, 0).
    if (cellRow < 0 || cellRow >= row || cellColumn < 0 || cellColumn >= column) return nullptr;
    const std::size_t index =
        static_cast<std::size_t>(cellColumn) + static_cast<std::size_t>(cellRow) * static_cast<std::size_t>(column);
    return index < GetCells().size() ? GetCells()[index].get() : nullptr;
}

// Takes the row and column of a corner, not of a cell. With cells of 0.5, the right bottom corner
// of cell (2, 3) is corner (3, 4), at x = 1.5 and z = 2. In a grid without cells the height is 0.
Vector3 AbstractSceneGrid::PlaceOf(int cornerRow, int cornerColumn, const AbstractSceneCell* cell, Corner corner) {
    if (!cell) cell = GetCell(0, 0);
    return {cellSize.x * static_cast<float>(cornerRow), cell ? cell->*corner : 0, cellSize.y * static_cast<float>(cornerColumn)};
}

Vector3 AbstractSceneGrid::GetCellPositionLT(int cellRow, int cellColumn) {
    return PlaceOf(cellRow, cellColumn, GetCell(cellRow, cellColumn), &AbstractSceneCell::heightLT);
}
Vector3 AbstractSceneGrid::GetCellPositionRT(int cellRow, int cellColumn) {
    return PlaceOf(cellRow + 1, cellColumn, GetCell(cellRow, cellColumn), &AbstractSceneCell::heightRT);
}
Vector3 AbstractSceneGrid::GetCellPositionLB(int cellRow, int cellColumn) {
    return PlaceOf(cellRow, cellColumn + 1, GetCell(cellRow, cellColumn), &AbstractSceneCell::heightLB);
}
Vector3 AbstractSceneGrid::GetCellPositionRB(int cellRow, int cellColumn) {
    return PlaceOf(cellRow + 1, cellColumn + 1, GetCell(cellRow, cellColumn), &AbstractSceneCell::heightRB);
}

// Expects a cell inside the grid. In a grid of 100 x 100 there are (100 + 63) / 64 = 2 segments
// across, so cell (70, 10) is in segment (1, 0) with index 2, which covers the rows 64 to 99 and
// the columns 0 to 63.
AbstractSceneGrid::Segment AbstractSceneGrid::SegmentOf(int cellRow, int cellColumn) const {
    const int x = cellRow / SegmentX, y = cellColumn / SegmentY;
    const int across = (column + SegmentY - 1) / SegmentY;
    return {x,
            y,
            y + x * across,
            x * SegmentX,
            std::min((x + 1) * SegmentX, row),
            y * SegmentY,
            std::min((y + 1) * SegmentY, column)};
}

// The new meshes start in grey, so colours set before are lost and have to be filled in again.
void AbstractSceneGrid::UpdateMesh() {
    cellMeshes.clear();
    outlineMeshes.clear();
    // Has to come before `BuildMesh`, which uses `gridRoot` as the parent without creating it.
    const SceneObject& root = GetGridRoot();
    while (!root.GetChildren().empty()) DestroyNow(root.GetChildren().back());
    for (int x = 0; x < row; x += SegmentX)
        for (int y = 0; y < column; y += SegmentY) {
            const Segment segment = SegmentOf(x, y);
            cellMeshes.push_back(BuildMesh(segment, "GridCell", false));
            outlineMeshes.push_back(BuildMesh(segment, "GridOutline", true));
        }
}

Ref<Mesh> AbstractSceneGrid::BuildMesh(const Segment& segment, std::string_view kind, bool isOutline) {
    SceneObject& object = SceneObject::Create(Format("{0}: {1}-{2}", kind, segment.x, segment.y), gridRoot.Get());
    object.GetTransform().SetLocalPosition({});
    object.tag = "ToolsOnly";
    const Ref<Mesh> mesh = MakeAsset<Mesh>();
    mesh->name = object.name;
    std::vector<std::uint32_t> indices;
    segment.ForEachCell([&](int x, int y) {
        const auto first = static_cast<std::uint32_t>(mesh->positions.size());
        // Cells don't share vertices, not even at common corners, so that each can have its own
        // colour.
        mesh->positions.insert(mesh->positions.end(), {GetCellPositionLT(x, y), GetCellPositionRT(x, y), GetCellPositionRB(x, y),
                                                       GetCellPositionLB(x, y)});
        static constexpr std::uint32_t surface[] = {2, 1, 0, 0, 3, 2}, outline[] = {0, 1, 1, 2, 2, 3, 3, 0};
        for (const std::uint32_t corner : isOutline ? std::span<const std::uint32_t>(outline) : surface)
            indices.push_back(first + corner);
    });
    // Outlines have no colours, so the colouring methods may only write to `cellMeshes`.
    if (!isOutline) mesh->colors.assign(mesh->positions.size(), {128, 128, 128, 255});
    mesh->SetIndices(indices, isOutline ? MeshTopology::Lines : MeshTopology::Triangles);
    mesh->MarkChanged();
    object.AddComponent<MeshFilter>()->mesh = mesh;
    object.AddComponent<MeshRenderer>()->SetMaterial(Material::Create(Shader::Find(Format("Zolten/Editor/{0}", kind))));
    // `PickHeight` has to ignore this collider, or the grid would be fitted to itself.
    if (!isOutline) object.AddComponent<MeshCollider>()->SetMesh(mesh);
    return mesh;
}

void AbstractSceneGrid::BuildMissingMeshes() {
    const auto isMissing = [](const Ref<Mesh>& mesh) { return !mesh; };
    // One missing mesh is enough to build all of them again.
    if (!gridRoot || cellMeshes.empty() || std::ranges::any_of(cellMeshes, isMissing) ||
        std::ranges::any_of(outlineMeshes, isMissing))
        UpdateMesh();
}

void AbstractSceneGrid::FillGridColor(const std::function<Color(const AbstractSceneCell&)>& fill) {
    // Has to come first, as the access by `segment.index` below doesn't check the range.
    BuildMissingMeshes();
    for (int x = 0; x < row; x += SegmentX)
        for (int y = 0; y < column; y += SegmentY) {
            const Segment segment = SegmentOf(x, y);
            const Ref<Mesh> mesh = cellMeshes[static_cast<std::size_t>(segment.index)];
            segment.ForEachCell([&](int cellRow, int cellColumn) {
                if (const AbstractSceneCell* const cell = GetCell(cellRow, cellColumn))
                    std::fill_n(mesh->colors.begin() + segment.VertexOf(cellRow, cellColumn), 4, Color32(fill(*cell)));
            });
            mesh->MarkChanged(false);
        }
}

void AbstractSceneGrid::SetCellColor(int cellRow, int cellColumn, Color color) {
    BuildMissingMeshes();
    if (!GetCell(cellRow, cellColumn)) return;
    const Segment segment = SegmentOf(cellRow, cellColumn);
    const int first = segment.VertexOf(cellRow, cellColumn);
    Mesh& mesh = *cellMeshes[static_cast<std::size_t>(segment.index)];
    std::fill_n(mesh.colors.begin() + first, 4, Color32(color));
    mesh.MarkRangeChanged({first, 4});
}

// Each cell stores its own corner heights. To keep the surface closed, the neighbours that share a
// changed corner need the new height and a call of their own.
void AbstractSceneGrid::UpdateCellHeight(int cellRow, int cellColumn) {
    BuildMissingMeshes();
    const AbstractSceneCell* const cell = GetCell(cellRow, cellColumn);
    if (!cell) return;
    const Segment segment = SegmentOf(cellRow, cellColumn);
    const int first = segment.VertexOf(cellRow, cellColumn);
    // In the order of the vertices, which differs from the order of the fields in the cell.
    const float heights[] = {cell->heightLT, cell->heightRT, cell->heightRB, cell->heightLB};
    for (const auto* meshes : {&cellMeshes, &outlineMeshes}) {
        Mesh& mesh = *(*meshes)[static_cast<std::size_t>(segment.index)];
        for (int i = 0; i < 4; i++) mesh.positions[static_cast<std::size_t>(first + i)].y = heights[i];
        // A changed corner can lie outside the old bounds, or leave them too large.
        mesh.FindBounds();
        mesh.MarkRangeChanged({first, 4});
    }
}

}    // namespace client
