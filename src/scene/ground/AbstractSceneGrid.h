#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "core/Client.h"
#include "engine/graphics/resources/Mesh.h"
#include "engine/object/SceneObject.h"

namespace client {

/// One cell of a grid on the ground, with the height of each corner relative to the grid's object. Left is the lower x, top the
/// lower z. Derived classes add the cell's data.
class AbstractSceneCell {
public:
    virtual ~AbstractSceneCell() = default;
    float heightLT = 0, heightRT = 0, heightLB = 0, heightRB = 0;
};

/// A grid of square cells on the ground that can be coloured, for map editing tools. Rows run along x, columns along z.
///     class SafeZones : public AbstractSceneGrid { ... };    // defines the cell type and stores the cells
///     zones.Initialize(); zones.FitToGround();
///     zones.FillGridColor([](const AbstractSceneCell& cell) { return IsSafe(cell) ? green : red; });
/// It draws meshes of 64 x 64 cells. The tool has to provide the shaders "Zolten/Editor/GridCell" and
/// "Zolten/Editor/GridOutline".
class AbstractSceneGrid : public Component {
public:
    static void Describe();
    static constexpr int SegmentX = 64, SegmentY = 64;    // cells in a mesh

    using CellList = std::vector<std::unique_ptr<AbstractSceneCell>>;
    virtual int GetMaxRow() const { return 1280; }
    virtual int GetMaxColumn() const { return 1280; }
    virtual CellList& GetCells() = 0;    // column by column within a row; empty before `Initialize`
    virtual std::unique_ptr<AbstractSceneCell> CreateCell() = 0;

    Vector2 cellSize{0.5f, 0.5f};
    float baseHeight = 0;         // used where there is no ground
    LayerMask groundMask{256};    // layers that count as ground
    bool editing = true;          // whether `Initialize` shows the meshes

    int GetRow() const { return row; }
    int GetColumn() const { return column; }
    /// The child that holds the meshes, created when first needed.
    SceneObject& GetGridRoot();

    /// Creates missing cells and meshes.
    void Initialize();
    void SetGridVisible(bool isVisible) const;
    /// Existing cells inside the new size are kept.
    void Resize(int newRow, int newColumn);
    /// Adds `offsetX` rows and `offsetY` columns before the first ones, and `offsetR` and `offsetC` after the last ones; negative
    /// numbers remove some. Cells and other children of the grid keep their positions in the world.
    void Resize(int offsetX, int offsetY, int offsetR, int offsetC);
    /// Moves the corners of all cells to the height of the ground.
    void FitToGround();

    AbstractSceneCell* GetCell(int cellRow, int cellColumn);    // null if outside the grid
    // The corners of a cell, relative to the grid's object. Outside the grid, the heights of the first cell are used.
    Vector3 GetCellPositionLT(int cellRow, int cellColumn);
    Vector3 GetCellPositionRT(int cellRow, int cellColumn);
    Vector3 GetCellPositionLB(int cellRow, int cellColumn);
    Vector3 GetCellPositionRB(int cellRow, int cellColumn);

    void FillGridColor(const std::function<Color(const AbstractSceneCell&)>& fill);
    void SetCellColor(int cellRow, int cellColumn, Color color);
    /// To be called after the heights of a cell have changed.
    void UpdateCellHeight(int cellRow, int cellColumn);
    /// Builds all meshes again.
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
