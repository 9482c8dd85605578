#include "engine/ui/graphics/TextMesh.h"

#include "engine/base/Text.h"
#include "engine/graphics/components/MeshRenderer.h"
#include "engine/ui/UIFixture.h"
#include "engine/ui/graphics/Text.h"

namespace engine {
namespace {

/// Texts in front of a camera that looks along z. A "█" fills all of its place.
class TextMeshTest : public UIFixture {
protected:
    TextMeshTest() : UIFixture(false) { SceneObject::Create("Camera").AddComponent<Camera>(); }

    static TextMesh& AddText(const std::string& words, Vector3 place, const Color& color = white) {
        SceneObject& object = SceneObject::Create(words);
        object.GetTransform().SetPosition(place);
        TextMesh& text = *object.AddComponent<TextMesh>();
        text.text = words;
        text.color = color;
        return text;
    }
    static Color32 DrawMiddle() {
        RunFrame();
        Graphics::Render();
        return Screen::ReadPixels()[Screen::GetWidth() * Screen::GetHeight() / 2 + Screen::GetWidth() / 2];
    }
};

TEST_F(TextMeshTest, IsSortedAndHiddenLikeOtherTransparentThings) {
    const Color32 background = DrawMiddle();
    for (const auto& [distance, color] : {std::pair(10.0f, Color(0, 1, 0, 0.5f)), std::pair(20.0f, Color(1, 0, 0, 1))}) {
        TextMesh& text = AddText("█", {-5, 5, distance}, color);
        text.characterSize = 10;
    }
    const Color32 both = DrawMiddle();
    EXPECT_NEAR(both.r, 128, 2) << "through the nearer one, though that was there first";
    EXPECT_NEAR(both.g, 128, 2);

    shaders.push_back(Shader::Create(ReadFile(Path(SOURCE_DIR) / "shaders/Lit.shader").value()));
    const Ref<Material> black = Material::Create(shaders.back());
    black->properties.SetColor("_Color", {0, 0, 0, 1});
    SceneObject& wall = SceneObject::Create("Wall");
    wall.AddComponent<MeshFilter>()->mesh = Mesh::Cube();
    wall.AddComponent<MeshRenderer>()->SetMaterial(black);
    wall.GetTransform().SetPosition({0, 0, 15});
    EXPECT_LT(DrawMiddle().r, 5) << "the far one is behind the wall";
    EXPECT_NEAR(DrawMiddle().g, 128, 2);
    wall.GetTransform().SetPosition({0, 0, 5});
    EXPECT_LT(DrawMiddle().g, 5);
    for (const char* name : {"█", "█", "Wall"}) DestroyNow(Scene::Find(name));
    EXPECT_EQ(DrawMiddle(), background);
}

TEST_F(TextMeshTest, HangsFromItsObjectAsItIsAligned) {
    TextMesh& text = AddText("██\n████", {0, 0, 10});
    const auto box = [&] {
        RunFrame();
        return text.GetBounds();
    };
    const Vector3 size = box().Size();
    EXPECT_NEAR(box().Min().x, 0, 0.05f);
    EXPECT_NEAR(box().Max().y, 0, 0.2f);
    EXPECT_NEAR(size.y, 2.5f * 1.4f, 0.2f) << "two lines, a little higher than their letters";
    text.alignment = TextAlignment::Center;
    EXPECT_NEAR(box().center.x, 0, 0.05f);
    text.alignment = TextAlignment::Right;
    EXPECT_NEAR(box().Max().x, 0, 0.05f);
    text.fontSize = 28;
    text.characterSize = 0.25f;
    EXPECT_NEAR(box().Size().x, size.x / 2, 0.05f);
    text.text = "";
    EXPECT_EQ(box().Size(), Vector3());
}

TEST_F(TextMeshTest, KeepsItsLettersWhenTextsOnScreensMoveThemWithinTheFont) {
    TextMesh& sign = AddText("渡", {0, 0, 10});
    RunFrame();
    const unsigned version = Font::System()->GetVersion();
    Text& text = *Add("Text", {0, 0, 400, 300}).AddComponent<Text>();
    text.SetFontSize(120);
    text.SetVerticalOverflow(VerticalWrapMode::Overflow);
    std::string words;
    for (char32_t letter = U'一'; letter < U'一' + 100; ++letter) AppendCharacter(words, letter);
    text.SetText(words);
    RunFrame();
    ASSERT_NE(Font::System()->GetVersion(), version);
    DrawList list;
    const Ref<Camera> camera = Scene::Find("Camera")->GetComponent<Camera>();
    list.camera = camera.Get();
    list.planes = PlanesOf(glm::scale(Matrix4(1.0f), Vector3(0.01f)));
    list.layers = camera->cullingMask;
    sign.AddTo(list);
    ASSERT_EQ(list.items.size(), 1u);
    const Glyph glyph = Font::System()->GetGlyph(U'渡', 48);
    EXPECT_EQ(list.items[0].mesh->uvs[0].at(0), glyph.uv.Position());
    EXPECT_EQ(list.items[0].block->GetTexture("_MainTex"), Font::System()->GetTexture());
}

}    // namespace
}    // namespace engine
