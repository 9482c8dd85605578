#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "core/Client.h"
#include "engine/graphics/resources/Mesh.h"
#include "engine/object/SceneObject.h"

namespace client {

/// One cell of a grid over the ground, with the height of each corner above the grid's object: left is the lower x, top the
/// lower z. What else is known of a cell stands in its heirs.
class AbstractSceneCell {
public:
    virtual ~AbstractSceneCell() = default;
    float heightLT = 0, heightRT = 0, heightLB = 0, heightRB = 0;
};

/// A grid of square cells that lies on the ground and can be painted, for those who edit maps. Rows go along x, columns along z.
///     class SafeZones : public AbstractSceneGrid { ... };    // says what a cell is, and keeps them
///     zones.Initialize(); zones.FitToGround();
///     zones.FillGridColor([](const AbstractSceneCell& cell) { return IsSafe(cell) ? green : red; });
/// It draws meshes of 64 x 64 cells, with the shaders "Zolten/Editor/GridCell" and "Zolten/Editor/GridOutline" of whoever uses it.
class AbstractSceneGrid : public Component {
public:
    static void Describe();
    static constexpr int SegmentX = 64, SegmentY = 64;    // cells in a mesh

    using CellList = std::vector<std::unique_ptr<AbstractSceneCell>>;
    virtual int GetMaxRow() const { return 1280; }
    virtual int GetMaxColumn() const { return 1280; }
    virtual CellList& GetCells() = 0;    // column by column within a row; empty when there are none yet
    virtual std::unique_ptr<AbstractSceneCell> CreateCell() = 0;

    Vector2 cellSize{0.5f, 0.5f};
    float baseHeight = 0;         // where there is no ground
    LayerMask groundMask{256};    // of what counts as ground
    bool editing = true;          // the meshes are to be seen

    int GetRow() const { return row; }
    int GetColumn() const { return column; }
    /// The child that holds the meshes, made when it is first asked for.
    SceneObject& GetGridRoot();

    /// Makes what is missing of cells and meshes.
    void Initialize();
    void SetGridVisible(bool isVisible) const;
    /// Cells that still have a place stay.
    void Resize(int newRow, int newColumn);
    /// Adds rows and columns before the first and after the last, or takes some away. What lies in the world stays there,
    /// the other children of the grid too.
    void Resize(int offsetX, int offsetY, int offsetR, int offsetC);
    /// Lays the corner of each cell on the ground.
    void FitToGround();

    AbstractSceneCell* GetCell(int cellRow, int cellColumn);    // null outside
    // The corners of a cell below the grid's object. One outside is as high as the first cell.
    Vector3 GetCellPositionLT(int cellRow, int cellColumn);
    Vector3 GetCellPositionRT(int cellRow, int cellColumn);
    Vector3 GetCellPositionLB(int cellRow, int cellColumn);
    Vector3 GetCellPositionRB(int cellRow, int cellColumn);

    void FillGridColor(const std::function<Color(const AbstractSceneCell&)>& fill);
    void SetCellColor(int cellRow, int cellColumn, Color color);
    /// Call it when the heights of a cell have changed.
    void UpdateCellHeight(int cellRow, int cellColumn);
    /// Builds all meshes anew.
    void UpdateMesh();

private:
    using Corner = float AbstractSceneCell::*;
    struct Segment;

    void ResizeData(int newRow, int newColumn, int offsetX = 0, int offsetY = 0);
    Vector3 PlaceOf(int cornerRow, int cornerColumn, const AbstractSceneCell* cell, Corner corner);
    float PickHeight(float x, float y) const;
    Segment SegmentOf(int cellRow, int cellColumn) const;
    Ref<Mesh> BuildMesh(const Segment& segment, std::string_view kind, bool isOutline);
    void BuildMissingMeshes();

    int row = 0, column = 0;
    Ref<SceneObject> gridRoot;
    std::vector<Ref<Mesh>> cellMeshes, outlineMeshes;    // one for each segment
};

}    // namespace client
