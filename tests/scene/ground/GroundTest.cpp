// Things drawn on the ground: a grid for map editing tools, and footprints.

#include "engine/graphics/GraphicsFixture.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/Physics.h"
#include "scene/ground/AbstractSceneGrid.h"
#include "scene/ground/Footprint.h"

namespace client {
namespace {

// Checks a map grid and footprints both by their numbers and by the pixels they leave in a drawn
// picture. `Zones` supplies numbered cells to `AbstractSceneGrid`, so a test can tell a cell that
// was kept from one that was made anew. `GroundTest` sets up one such grid and a camera that looks
// straight down. The drawing tests change the grid or the prints, draw with `LookAtGround` or
// `Draw`, then read the picture back with `CountPixels` and `PixelAt`. A change made after
// `LookAtGround` needs another `Draw` before it shows.
struct Zone final : AbstractSceneCell {
    int number = 0;
};

/// A grid that numbers its cells in the order in which they are created.
class Zones final : public AbstractSceneGrid {
public:
    static void Describe() { Description<Zones>("Zones").Base<AbstractSceneGrid>(); }
    CellList& GetCells() override { return cells; }
    // Numbers start at 1 and are not used again, even after cells are removed, so a number above
    // the count so far proves that a cell is new.
    std::unique_ptr<AbstractSceneCell> CreateCell() override {
        auto zone = std::make_unique<Zone>();
        zone->number = ++made;
        return zone;
    }
    // The cell must exist: `GetCell` returns null outside the grid, and the result is dereferenced
    // here.
    int NumberAt(int row, int column) { return static_cast<Zone&>(*GetCell(row, column)).number; }

    CellList cells;
    int made = 0;
};

class GroundTest : public GraphicsFixture {
protected:
    // `camera` is declared before `zones`, so the camera is created first, and both references are
    // bound before the body runs.
    GroundTest() : GraphicsFixture(false), camera(AddCamera()), zones(AddZones()) {
        camera.isOrthographic = true;
        // A turn of 90 degrees about x points the camera down and leaves +z as the upper side of
        // the picture, so pixel x follows world x and pixel y follows world z.
        camera.GetTransform().SetEuler({90, 0, 0});
    }
    // Runs while the members are being initialized. The types must be described before the
    // component is added, and the base grid comes before `Zones`, which names it as its base.
    static Zones& AddZones() {
        DescribePhysics();
        AbstractSceneGrid::Describe();
        Zones::Describe();
        Footprint::Describe();
        FootprintMesh::Describe();
        return *SceneObject::Create("Zones").AddComponent<Zones>();
    }
    /// Moves the camera above the ground, so that the picture shows a square of it.
    void LookAtGround(Vector3 middle, float side) {
        // The height of 50 matters to the seam test, which lifts a corner to 100 to get it above
        // the camera.
        camera.GetTransform().SetPosition(middle + Vector3(0, 50, 0));
        // The orthographic size is half the height of the view: a side of 4 needs 2.
        camera.orthographicSize = side / 2;
        Draw();
    }
    // Counts exact matches only, so it suits flat colours without blending or smoothed edges.
    static int CountPixels(Color32 color) {
        const std::vector<Color32> pixels = Screen::ReadPixels();
        return static_cast<int>(std::count(pixels.begin(), pixels.end(), color));
    }
    /// Draws a surface in the colours of its vertices.
    static Ref<Shader> CornerShader(const std::string& name) {
        return Shader::Create("{\"name\": \"" + name +
                              "\", \"cull\": \"Back\"}\n---\ninterpolated vec4 color;\n#ifdef VERTEX\n"
                              "void main() { color = vertexColor; gl_Position = LocalToClip(vertexPosition); }\n#else\n"
                              "void main() { fragmentColor = color; }\n#endif\n");
    }

    Camera& camera;
    Zones& zones;
};

TEST_F(GroundTest, TheGridFollowsASlope) {
    SceneObject& slope = SceneObject::Create("Slope");
    slope.SetLayer(8);
    // The box reaches from z = -3 to 3, while the grid starts at z = -1 and goes on to 15, so some
    // cells have no ground below them.
    slope.AddComponent<BoxCollider>()->size = {100, 2, 6};    // the grid is larger
    slope.GetTransform().SetEuler({0, 0, 45});
    // The top face lies 1 above the centre, measured along the tilted normal, which is the square
    // root of 2 when measured straight up. Lowering the box by that much puts its top exactly on
    // the plane y = x.
    slope.GetTransform().SetPosition({0, -std::sqrt(2.0f), 0});
    // Neither of these counts as ground: one is a child of the grid, the other is on another layer.
    for (SceneObject* parent : {&zones.owner, static_cast<SceneObject*>(nullptr)}) {
        SceneObject& roof = SceneObject::Create("Roof", parent);
        roof.AddComponent<BoxCollider>()->size = {100, 1, 100};
        roof.GetTransform().SetPosition({0, 90, 0});
        if (parent) roof.SetLayer(8);
    }
    zones.GetTransform().SetPosition({1, 2, -1});
    // The height in the world, not relative to the grid, for corners without ground: 7 is expected
    // below although the grid itself stands at y = 2.
    zones.baseHeight = 7;
    zones.Initialize();
    EXPECT_EQ(zones.GetRow(), 32);
    EXPECT_EQ(zones.GetColumn(), 32);
    // Every layer but layer 0. This leaves out the second roof, which was given no layer, and
    // keeps the slope on layer 8.
    zones.groundMask = LayerMask{~0 & ~1};
    zones.FitToGround();
    zones.FitToGround();    // the grid's own meshes don't count as ground
    for (int row = 0; row < 32; row++)
        for (int column = 0; column < 32; column++) {
            // Takes a corner's place counted in cells of 0.5, with rows along x and columns along
            // z. For row 3, column 4, the left top corner is at x = 1 + 1.5 = 2.5 and z = -1 + 2 =
            // 1. That is on the slope, so its height must be 2.5.
            const auto expect = [&](Vector3 corner, int x, int z) {
                const Vector3 place = corner + zones.GetTransform().GetPosition();
                EXPECT_FLOAT_EQ(place.x, 1 + 0.5f * static_cast<float>(x));
                EXPECT_FLOAT_EQ(place.z, -1 + 0.5f * static_cast<float>(z));
                EXPECT_NEAR(place.y, place.z <= 3 ? place.x : 7, 1e-3f) << row << " " << column;
            };
            // Leaves out columns 7, 8 and 9, which begin at z = 2.5, 3 and 3.5. A corner right at
            // the edge could count as on or off the box.
            if (std::abs(-1 + 0.5f * static_cast<float>(column) - 3) < 0.6f) continue;    // at the edge of the slope
            expect(zones.GetCellPositionLT(row, column), row, column);
            expect(zones.GetCellPositionRT(row, column), row + 1, column);
            expect(zones.GetCellPositionLB(row, column), row, column + 1);
            expect(zones.GetCellPositionRB(row, column), row + 1, column + 1);
        }
    EXPECT_EQ(zones.GetCell(32, 0), nullptr);
    // For a cell that does not exist, the place is still calculated from the row and column, -2 *
    // 0.5 and 40 * 0.5, with the height borrowed from the first cell.
    EXPECT_EQ(zones.GetCellPositionLT(-2, 40), Vector3(-1, zones.GetCell(0, 0)->heightLT, 20));
}

TEST_F(GroundTest, AGridThatGrowsOrShrinksKeepsItsCellsWhereTheyAre) {
    zones.Resize(2, 2);    // 1 2 / 3 4
    SceneObject& tree = SceneObject::Create("Tree", &zones.owner);
    tree.GetTransform().SetPosition({3, 0, 3});
    // The first two numbers add rows and columns before the first cell, the last two after the
    // last one; negative numbers remove them. The rows become 2 + 1 + 0 = 3 and the columns 2 + 2
    // - 1 = 3. Cell 1 moves from (0, 0) to (1, 2), and the column with cells 2 and 4 is cut off.
    zones.Resize(1, 2, 0, -1);
    EXPECT_EQ(zones.GetRow(), 3);
    EXPECT_EQ(zones.GetColumn(), 3);
    // One row and two columns were put in front, so the origin moves back by 0.5 and 1. That keeps
    // the old cells in place, and the tree must not move along with its parent.
    EXPECT_EQ(zones.GetTransform().GetPosition(), Vector3(-0.5f, 0, -1));
    EXPECT_EQ(tree.GetTransform().GetPosition(), Vector3(3, 0, 3));
    EXPECT_EQ(tree.GetParent(), &zones.owner);
    EXPECT_EQ(zones.NumberAt(1, 2), 1);
    EXPECT_EQ(zones.NumberAt(2, 2), 3);
    EXPECT_GT(zones.NumberAt(0, 0), 4);
    zones.Resize(-1, -2, 0, 0);
    EXPECT_EQ(zones.NumberAt(0, 0), 1);
    EXPECT_EQ(zones.GetTransform().GetPosition(), Vector3());
    // Removing more rows than there are leaves an empty grid, on which the calls below must do
    // nothing.
    zones.Resize(-5, 0, 0, 0);
    EXPECT_TRUE(zones.cells.empty());
    zones.SetCellColor(0, 0, red);
    zones.UpdateCellHeight(0, 0);
    zones.FitToGround();
    EXPECT_EQ(zones.GetCellPositionLT(0, 0), Vector3());

    zones.Resize(2, 3);
    Zones& copy = *Clone(zones.owner).GetComponent<Zones>();
    copy.FillGridColor([](const AbstractSceneCell& cell) { return cell.heightLT > 0 ? red : blue; });    // has no cells yet
    copy.Initialize();
    EXPECT_EQ(copy.cells.size(), 6u);
}

TEST_F(GroundTest, CellsAreSeenOnBothSidesOfASeam) {
    // Both shaders get their names before `Resize` builds the meshes, and the local references
    // keep them alive until the test ends.
    const Ref<Shader> surface = CornerShader("Zolten/Editor/GridCell"), lines = PlainShader();
    lines->name = "Zolten/Editor/GridOutline";
    zones.cellSize = {1, 1};
    // One row more than the first block of meshes holds, so row 64 begins a second block, and the
    // seam lies at x = 64.
    zones.Resize(65, 3);
    EXPECT_EQ(zones.GetGridRoot().GetChildren().size(), 4u);
    EXPECT_TRUE(zones.GetGridRoot().Find("GridOutline: 1-0"));
    const auto showOutlines = [&](bool isShown) {
        // Must also find children that are switched off, or the outlines could not be shown again.
        for (const char* name : {"GridOutline: 0-0", "GridOutline: 1-0"}) zones.GetGridRoot().Find(name)->SetActive(isShown);
    };

    showOutlines(false);
    LookAtGround({64, 0, 1.5f}, 4);    // a cell has 8 pixels
    // The view covers x from 62 to 66, but the grid ends at 65. Three rows and three columns of 8
    // pixels each are visible.
    EXPECT_EQ(CountPixels({128, 128, 128}), 24 * 24);
    zones.FillGridColor([](const AbstractSceneCell& cell) {
        // Number 195 is the last cell made, at (64, 2). Its colour is outside the range from 0 to
        // 1 and must be clamped to pure green.
        return static_cast<const Zone&>(cell).number == 65 * 3 ? Color{-1, 7, 0, 1} : blue;
    });
    zones.SetCellColor(63, 2, red);
    zones.SetCellColor(65, 0, red);    // does not exist
    Draw();
    EXPECT_EQ(CountPixels(red), 8 * 8);
    EXPECT_EQ(CountPixels(green), 8 * 8);
    // Pixel 12 is at x = 62 + 12 / 8 = 63.5 and pixel 20 at 64.5, one on each side of the seam.
    // Pixel 24 upwards is z = 2.5, in column 2.
    EXPECT_EQ(PixelAt(12, 24), Color32(red));
    EXPECT_EQ(PixelAt(20, 24), Color32(green));

    showOutlines(true);
    zones.GetCell(64, 1)->heightRT = 100;    // above the camera
    // Writing `heightRT` changes only the cell; this call carries the height over to the meshes.
    zones.UpdateCellHeight(64, 1);
    Draw();
    EXPECT_GT(CountPixels({255, 255, 255}), 3 * 24);
    // Nine cells less the red and the green one make seven blue ones. The raised corner and the
    // outlines take some of their pixels.
    EXPECT_LT(CountPixels(blue), 7 * 8 * 8);
    zones.SetGridVisible(false);
    Draw();
    EXPECT_EQ(CountPixels({0, 0, 0}), size * size);
}

TEST_F(GroundTest, FootprintsFadeAndTheOldestIsReplaced) {
    // The game has already run for some time when the scene begins.
    camera.owner.isKeptAcrossScenes = true;
    // A minute passes before the scene loads, so the total time and the time within the scene
    // differ widely. The times stored in the mesh must be counted in the same way as the shader's
    // `_Time.y`.
    Clock::SetStep(60);
    Clock::BeginFrame();
    Clock::SetStep(0.01);
    Scene::LoadAfterFrame("snow", [] {});
    Scene::FinishLoad();
    // The shader draws a footprint in white until it has faded.
    const Ref<Shader> shader = Shader::Create(
        "{\"name\": \"Print\"}\n---\ninterpolated vec2 times;\n#ifdef VERTEX\n"
        "void main() { times = vertexUv1.xy; gl_Position = LocalToClip(vertexPosition); }\n#else\n"
        "void main() { if (_Time.y > times.x + times.y) discard; fragmentColor = vec4(1); }\n#endif\n");
    const Ref<Material> material = Material::Create(shader);
    const Ref<Footprint> print = MakeAsset<Footprint>();
    print->size = {1, 2};
    SceneObject& object = SceneObject::Create("Prints");
    MeshFilter& filter = *object.AddComponent<MeshFilter>();
    object.AddComponent<MeshRenderer>();
    FootprintMesh& prints = *object.AddComponent<FootprintMesh>();
    const auto walk = [&](float x) { prints.AddFootprint({x, 0, 0}, forward, right, *print); };

    walk(0);    // does nothing before `Initialize`
    // Room for no footprints at all is allowed, and the next step must then leave nothing behind.
    prints.Initialize(0, material);
    walk(0);
    prints.Initialize(3, material);
    for (const float x : {-4.0f, 0.0f, 4.0f}) walk(x);
    LookAtGround({}, 16);    // a unit has 2 pixels
    // Three prints, each 1 by 2 units, which is 2 by 4 pixels.
    EXPECT_EQ(CountPixels({255, 255, 255}), 3 * 2 * 4);
    EXPECT_EQ(PixelAt(8, 16), Color32(white));
    // The prints are about 5.9 seconds old at the next picture and 6.1 at the one after, so they
    // must vanish between the two.
    Clock::SetStep(5.9);
    Draw();
    EXPECT_EQ(CountPixels({255, 255, 255}), 3 * 2 * 4);
    Clock::SetStep(0.2);
    Draw();
    EXPECT_EQ(CountPixels({255, 255, 255}), 0);

    // The fourth step takes the place of the oldest print, at x = -4. Pixel 8 there turns black,
    // and pixel 28, at x = 6, turns white.
    for (const float x : {-4.0f, 0.0f, 4.0f, 6.0f}) walk(x);
    Draw();
    EXPECT_EQ(CountPixels({255, 255, 255}), 3 * 2 * 4);
    EXPECT_EQ(PixelAt(8, 16), Color32(black));
    EXPECT_EQ(PixelAt(28, 16), Color32(white));
    // The steps were taken at y = 0, so a print lies 0.02 above its point and not in the plane of
    // the ground.
    EXPECT_FLOAT_EQ(filter.mesh->positions.front().y, 0.02f);

    Clone(object).GetComponent<FootprintMesh>()->Initialize(1, material);
    Draw();
    EXPECT_EQ(CountPixels({255, 255, 255}), 3 * 2 * 4) << "another object has its own footprints";
    // The clock is static, so the step would otherwise stay in force after this test.
    Clock::SetStep(0);
}

}    // namespace
}    // namespace client
