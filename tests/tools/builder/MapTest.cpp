/*
 * Feeds small hand-made meshes, a model file and pictures to the map tools and checks what comes
 * out: positions in the axes of the game, heights and walkable cells, a view from above, and a
 * packed atlas. MakeQuad supplies the meshes for both Ground and MapPicture, and Draw turns a walk
 * grid into text, so that the expected grid reads like a map. A Ground is filled first with Add
 * and AddObstacle, and then asked for heights, its corner and its grid. The tests share no
 * objects, and the one that needs files on disk keeps them in a temporary folder.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstring>

#include "engine/base/Text.h"
#include "engine/graphics/Graphics.h"
#include "engine/object/Describe.h"
#include "engine/object/Json.h"
#include "maps/Ground.h"
#include "maps/MapPicture.h"
#include "models/ModelFile.h"
#include "screens/AtlasBuilder.h"
#include "support/CapturedLog.h"

using namespace builder;
using engine::Color32;
using engine::Vector2;
using engine::Vector3;

namespace {

// The order of the sides decides which way the quad faces: its normal is across × along. With
// along on x and across on z that is straight up; negating or swapping a side turns the quad over.
engine::Ref<engine::Mesh> MakeQuad(Vector3 corner, Vector3 along, Vector3 across) {
    const engine::Ref<engine::Mesh> mesh = engine::MakeAsset<engine::Mesh>();
    mesh->positions = {corner, corner + across, corner + across + along, corner + along};
    mesh->SetIndices(std::vector<std::uint32_t>{0, 1, 2, 0, 2, 3});
    return mesh;
}

// The cells as text. The row with the largest z comes first, as on a map.
std::string Draw(const ConfigurationPack::WalkGrid& grid) {
    std::string text;
    // Cell (x, y) is at x + y * width, and y grows with z. Counting y down therefore puts the far
    // row on the first line of the text.
    for (int y = grid.height - 1; y >= 0; --y) {
        for (int x = 0; x < grid.width; ++x) text += grid.cells[x + y * grid.width] ? '.' : '#';
        text += '\n';
    }
    return text;
}

}    // namespace

TEST(ModelFile, IsReadInTheAxesOfTheGame) {
    // The process number keeps test runs that happen side by side out of each other's files.
    const Path folder = std::filesystem::temp_directory_path() / ("model_test_" + std::to_string(getpid()));
    // A triangle that looks at the viewer in front of it, one metre up, with a colour and texture coordinates.
    const float positions[] = {0, 0, 0, 1, 0, 0, 0, 1, 0}, uvs[] = {0, 0, 1, 0, 0, 1};
    const unsigned char colors[] = {255, 0, 0, 255, 255, 0, 0, 255, 255, 0, 0, 255};
    // The three blocks take 36 + 24 + 12 = 72 bytes. The offsets 36 and 60 below and the
    // bufferViews in the JSON repeat this layout, so they have to change together.
    std::string data(sizeof(positions) + sizeof(uvs) + sizeof(colors), '\0');
    std::memcpy(data.data(), positions, sizeof(positions));
    std::memcpy(&data[36], uvs, sizeof(uvs));
    std::memcpy(&data[60], colors, sizeof(colors));
    engine::WriteFile(folder / "data.bin", data);
    // Only the count of the position accessor varies, so the same file can be written once valid
    // and once with too many vertices.
    const auto write = [&](const char* count) {
        engine::WriteFile(folder / "flag.gltf", engine::Replace(R"({
            "asset": {"version": "2.0"}, "scenes": [{"nodes": [0]}], "materials": [{"name": "cloth"}],
            "nodes": [{"mesh": 0, "translation": [2, 1, 0]}],
            "meshes": [{"primitives": [{"attributes": {"POSITION": 0, "TEXCOORD_0": 1, "COLOR_0": 2}, "material": 0}]}],
            "accessors": [{"bufferView": 0, "componentType": 5126, "count": COUNT, "type": "VEC3"},
                          {"bufferView": 1, "componentType": 5126, "count": 3, "type": "VEC2"},
                          {"bufferView": 2, "componentType": 5121, "count": 3, "type": "VEC4", "normalized": true}],
            "bufferViews": [{"buffer": 0, "byteLength": 36}, {"buffer": 0, "byteOffset": 36, "byteLength": 24},
                            {"buffer": 0, "byteOffset": 60, "byteLength": 12}],
            "buffers": [{"uri": "data.bin", "byteLength": 72}],
            "animations": [{"name": "wave", "channels": [], "samplers": []}]})",
                                                                "COUNT", count));
    };
    write("3");
    CapturedLog log;
    const auto model = ModelFile(folder / "flag.gltf").Merge();
    EXPECT_EQ(log.Count("clips are left out"), 1);
    ASSERT_EQ(model.size(), 1u);
    const engine::Mesh& mesh = *model.at("cloth");
    // The translation of the node comes first, then x changes its sign: (1, 0, 0) moves to (3, 1,
    // 0) and ends at (-3, 1, 0).
    EXPECT_EQ(mesh.positions, (std::vector<Vector3>{{-2, 1, 0}, {-3, 1, 0}, {-2, 2, 0}}));
    // The file counts v from the top and the game from the bottom, so v becomes 1 - v: (0, 0)
    // turns into (0, 1).
    EXPECT_EQ(mesh.uvs[0], (std::vector<Vector2>{{0, 1}, {1, 1}, {0, 0}}));
    EXPECT_EQ(mesh.colors.front(), Color32(255, 0, 0));
    EXPECT_EQ(mesh.normals.front(), Vector3(0, 0, 1));    // still towards the viewer
    // Mirroring x alone would turn the triangle over. Swapping its last two corners keeps the
    // front where it was. The file has no indices, so these are generated.
    EXPECT_EQ(mesh.indices, (std::vector<std::uint32_t>{0, 2, 1}));

    // 300 positions need 3600 bytes, but their view has 36. That must end in an error, not in a
    // read past the data.
    write("300");
    EXPECT_THROW(ModelFile(folder / "flag.gltf").Merge(), SourceError);
    std::filesystem::remove_all(folder);
}

TEST(Ground, PlayersWalkAroundObstaclesAndStayOutOfTheWater) {
    Ground ground;
    ground.Add(*MakeQuad({-1, 1, 0}, {12, 0, 0}, {0, 0, 6}), engine::Matrix4(1.0f));
    ground.Add(*MakeQuad({-1, -1, 6}, {12, 0, 0}, {0, 0, 1}), engine::Matrix4(1.0f));    // under water
    EXPECT_EQ(ground.HeightAt(0, 1), 1.0f);
    EXPECT_EQ(ground.HeightAt(0, 9), std::nullopt);

    // A wall is 2.9 long and 1 high. Starting 0.05 inside a cell, it ends 0.05 before the third
    // cell does, so it touches exactly three cells and no border.
    const auto place = [&](Vector3 at, float turn = 0) {
        ground.AddObstacle(*MakeQuad({0, 0, 0}, {2.9f, 0, 0}, {0, 1, 0}),
                           engine::Pose(at, engine::FromEuler({0, turn, 0}), {1, 1, 1}));
    };
    place({0.05f, 1, 1.5f});
    // The ground is at 1, so this one hangs 2.5 above it, while the kerb in the next line rises
    // only 0.1 above it. Neither may close a cell.
    place({0.05f, 3.5f, 3.5f});    // a sign above the heads
    place({0.05f, 0.1f, 4.5f});    // a kerb
    // Four walls with room between them.
    place({6.05f, 1, 1.5f});
    place({6.05f, 1, 4.5f});
    // Turned by 90 degrees, the wall runs towards smaller z, from 4.95 to 2.05, and closes the
    // side between the two walls above.
    place({6.5f, 1, 4.95f}, 90);
    place({8.5f, 1, 4.95f}, 90);

    EXPECT_EQ(ground.GetCorner(1), Vector2(-1, 0));
    // Columns count from x = -1, so the wall from x = 0.05 to 2.95 fills columns 1 to 3. The first
    // line is the strip under water. The cells inside the four walls touch no wall, yet they are
    // closed too, because nobody can get there.
    EXPECT_EQ(Draw(ground.MakeWalkGrid(1, 1)),
              "############\n"
              "............\n"
              ".......###..\n"
              ".......###..\n"
              ".......###..\n"
              ".###...###..\n"
              "............\n");
}

TEST(Ground, CellsCoverOnlyTheGroundWhereverItIs) {
    // Neither place contains the origin, so a grid that started from (0, 0) would come out far
    // larger than 12 by 6.
    for (const Vector3& corner : {Vector3(500, 1, 300), Vector3(-500, 1, -300)}) {
        Ground ground;
        ground.Add(*MakeQuad(corner, {12, 0, 0}, {0, 0, 6}), engine::Matrix4(1.0f));
        EXPECT_EQ(ground.GetCorner(1), Vector2(corner.x, corner.z));
        const ConfigurationPack::WalkGrid grid = ground.MakeWalkGrid(1, 1);
        EXPECT_EQ(Vector2(grid.width, grid.height), Vector2(12, 6));
    }
}

// Takes half a minute if each search looks at all triangles.
TEST(Ground, HeightsAreFoundQuicklyAllOverALargeMap) {
    Ground ground;
    constexpr int side = 200;
    for (int x = 0; x < side; ++x)
        for (int z = 0; z < side; ++z)
            ground.Add(*MakeQuad({x * 10 - 1000, x + z, z * 10 - 1000}, {10, 0, 0}, {0, 0, 10}), engine::Matrix4(1.0f));
    ground.Add(*MakeQuad({-1000, 50, -1000}, {2000, 0, 0}, {0, 0, 2000}), engine::Matrix4(1.0f));    // covers the lower ones
    // Each point lies 2 and 3 units from the corner of its tile, off the diagonal between the two
    // triangles. A missing height becomes 0 and fails, since at least 50 is expected everywhere.
    for (int x = 0; x < side; ++x)
        for (int z = 0; z < side; ++z)
            ASSERT_NEAR(ground.HeightAt(x * 10 - 998, z * 10 - 997).value_or(0), std::max(x + z, 50), 1e-3f) << x << " " << z;
    EXPECT_EQ(ground.HeightAt(1001, 0), std::nullopt);
    // This quad covers x from 0 to 16, and its negative side makes it face down. The point just
    // left of x = 0 must still find it, not the sheet at 50 below.
    ground.Add(*MakeQuad({16, 900, 0}, {-16, 0, 0}, {0, 0, 8}), engine::Matrix4(1.0f));
    EXPECT_EQ(ground.HeightAt(-1e-15f, 4), 900) << "rounding puts this point on the edge";
}

TEST(Ground, GroundThatIsTooLargeForTheClientIsRefused) {
    // The first is too long on one side though its area is small, the second has 25 million cells
    // with moderate sides, and the third has a cell count that no integer type here can hold.
    for (const Vector3& size : {Vector3(40'000, 0, 10), Vector3(5'000, 0, 5'000), Vector3(1e30f, 0, 1e30f)}) {
        Ground ground;
        ground.Add(*MakeQuad({}, {size.x, 0, 0}, {0, 0, size.z}), engine::Matrix4(1.0f));
        EXPECT_THROW(ground.MakeWalkGrid(1, 1), engine::ContentError) << size.x;
    }
}

TEST(MapPicture, ShowsTheMapFromAboveWithTheNorthOnTop) {
    const Color32 outside(0, 0, 0), sea(46, 135, 176);
    MapPicture picture({.center = {10, 0}, .size = 4, .pixels = 8, .background = outside.ToColor()});
    const auto draw = [&](Vector3 corner, Color32 color) {
        const engine::Ref<engine::Mesh> mesh = MakeQuad(corner, {4, 0, 0}, {0, 0, 4});
        mesh->colors.assign(4, color);
        picture.Draw(*mesh, engine::Matrix4(1.0f));
    };
    // This quad and the green one start at the centre of the picture and fill its upper right
    // quarter; the third fills the lower left one. The higher quad must win although it is drawn
    // first.
    draw({10, 2, 0}, {200, 0, 0});
    draw({10, 1, 0}, {0, 200, 0});     // hidden below the first one
    draw({6, -2, -4}, {200, 0, 0});    // on the ground of the sea
    const Picture seen(picture.ToPng(), "picture");
    for (int y = 0; y < 8; ++y)
        for (int x = 0; x < 8; ++x) {
            // Row 0 is the north edge, so y < 4 means z above 0. The red is tested with a range
            // because shading may darken it, while sea and background must match exactly.
            const auto pixel = std::bit_cast<Color32>(seen.At(x, y));
            if (x >= 4 && y < 4)
                EXPECT_TRUE(pixel.r > 150 && pixel.g == 0 && pixel.b == 0);
            else
                EXPECT_EQ(pixel, x < 4 && y >= 4 ? sea : outside);
        }
}

TEST(AtlasBuilder, SpritesKeepTheirPixelsAndGetAnEdge) {
    engine::DescribeObjects();
    engine::DescribeGraphics();
    AtlasBuilder atlas;
    for (const int size : {3, 20, 7}) {
        Picture picture(size, size + 1);
        // Each pixel gets a value of its own: the sprite of size 3 holds 3000 to 3011 below the
        // alpha byte. A mixed-up sprite, row or column therefore shows.
        for (std::size_t i = 0; i < picture.pixels.size(); ++i) picture.pixels[i] = 0xFF000000u + size * 1000 + i;
        atlas.Add("s" + std::to_string(size), picture, {{"border", {1, 1, 1, 1}}});
    }
    Content content;
    atlas.AddTo(content, "uis", "images_atlas.atlas", "folder");

    const Asset& made = *content.Find("uis", "images_atlas.atlas");
    const Picture page(content.Find("uis", "images_atlas.atlas.page0")->blocks.front(), "page");
    ASSERT_EQ(made.record["sprites"].size(), 3u);
    for (const Json& sprite : made.record["sprites"]) {
        const int x = sprite["rect"][0], width = sprite["rect"][2], height = sprite["rect"][3];
        // The rect counts y from the bottom of the page and At counts from the top, so the upper
        // row is what remains above y + height.
        const int top = page.height - sprite["rect"][1].get<int>() - height;
        EXPECT_EQ(page.At(x, top), 0xFF000000u + width * 1000);
        EXPECT_EQ(page.At(x + width - 1, top + height - 1), 0xFF000000u + width * 1000 + width * height - 1);
        // The border pixels repeat the nearest pixel of the sprite, so that filtering at its edge
        // doesn't pick up a neighbour.
        EXPECT_EQ(page.At(x - 1, top), page.At(x, top));
        EXPECT_EQ(page.At(x, top + height), page.At(x, top + height - 1));
        EXPECT_EQ(sprite["border"].size(), 4u);
    }
}
