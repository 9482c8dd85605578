/*
 * Checks the meshes of round images, first by their total area for many segment counts and fill
 * percentages, then by the position and texture coordinates of single vertices. `UI::Update` has
 * to run before a mesh is read, as it brings the mesh up to date with the component.
 */
#include "ui/graphics/CircleImage.h"

#include <cmath>

#include "ui/TemplateFixture.h"

namespace client {
namespace {

class CircleImageTest : public TemplateFixture {
protected:
    /// The area of all triangles, regardless of their winding.
    static double AreaOf(Graphic& graphic) {
        UI::Update();
        const MeshBuilder& mesh = *graphic.GetRenderer().mesh;
        double area = 0;
        for (std::size_t i = 0; i + 2 < mesh.indices.size(); i += 3) {
            const Vector3 a = mesh.positions[mesh.indices[i]];
            // The triangles are flat, so z of the cross product is twice the signed area.
            const Vector3 way = glm::cross(mesh.positions[mesh.indices[i + 1]] - a, mesh.positions[mesh.indices[i + 2]] - a);
            EXPECT_FALSE(std::isnan(way.z));
            area += std::abs(way.z) / 2;
        }
        return area;
    }
};

TEST_F(CircleImageTest, ADiscHasItsArea) {
    // 36 triangles with an angle of 10 degrees and sides of 50: r * r * sin(10 degrees) / 2 each.
    const double full = 36 * 50 * 50 * std::sin(pi / 18) / 2;
    // The size is 100 by 60, so the radius of 50 comes from the width. A fill of 50 percent keeps
    // all 36 triangles but halves their angle to 5 degrees. Four segments give 4 * 50 * 50 / 2 =
    // 5000, none or a negative number give nothing, and the largest int must come out as a full
    // circle.
    const std::tuple<int, int, double> cases[] = {{36, 100, full},
                                                  {36, 50, 36 * 50 * 50 * std::sin(pi / 36) / 2},
                                                  {4, 100, 5000},
                                                  {36, 0, 0},
                                                  {0, 100, 0},
                                                  {-1, 100, 0},
                                                  {2147483647, 100, pi * 2500}};
    for (const char* kind : {"CircleImage", "CircleRawImage"}) {
        for (const auto& [segments, percent, area] : cases) {
            SceneObject& object = Show(Format(R"({"components": [{"type": "RectTransform", "sizeDelta": [100, 60]},
                {"type": "{0}", "segmentCount": {1}, "fillPercent": {2}}]})",
                                              kind, segments, percent));
            EXPECT_NEAR(AreaOf(*object.GetComponent<Graphic>()), area, 0.5) << kind << " of " << segments;
            DestroyNow(&object);
        }
    }
}

TEST_F(CircleImageTest, ItBeginsAtTheLeftGoesThroughTheBottomAndShowsItsPartOfTheTexture) {
    const Ref<SceneObject> pattern = Read(
        R"({"components": [{"type": "RectTransform", "sizeDelta": [100, 100]}, {"type": "CircleImage", "segmentCount": 2, "fillPercent": 50}]})");
    const Ref<Texture> texture = Texture::Create(200, 100);
    pattern->GetComponent<Image>()->SetSprite(Sprite::Create(texture, {100, 0, 100, 100}));    // the right half
    auto& circle = *Clone(*pattern, &canvas->owner).GetComponent<CircleImage>();
    UI::Update();
    const MeshBuilder& mesh = *circle.GetRenderer().mesh;
    // Four vertices for each segment and four more: 4 * (2 + 1) = 12, and 4 * (8 + 1) = 36 below.
    ASSERT_EQ(mesh.GetVertexCount(), 12);
    // Vertex 0 is the middle; 1, 5 and 9 lie on the rim at the left, bottom and right. The sprite
    // covers u from 0.5 to 1, so its middle is at 0.75.
    const std::tuple<int, Vector2, Vector2> corners[] = {
        {0, {0, 0}, {0.75f, 0.5f}}, {1, {-50, 0}, {0.5f, 0.5f}}, {5, {0, -50}, {0.75f, 0}}, {9, {50, 0}, {1, 0.5f}}};
    for (const auto& [index, place, uv] : corners) {
        EXPECT_LT(glm::distance(Vector2(mesh.positions[index]), place), 1e-3f) << index;
        EXPECT_LT(glm::distance(Vector2(mesh.uvs[0][index]), uv), 1e-5f) << index;
    }
    // A new count has to rebuild the mesh without any other change to the image.
    circle.SetSegmentCount(8);
    UI::Update();
    EXPECT_EQ(circle.GetRenderer().mesh->GetVertexCount(), 36);
}

}    // namespace
}    // namespace client
