// A game screen over a small lit scene, drawn for real. The pictures stay in the build folder: look at them after changes.
#include "engine/graphics/RenderSettings.h"
#include "engine/graphics/components/Light.h"
#include "engine/graphics/components/MeshRenderer.h"
#include "engine/graphics/device/Device.h"
#include "engine/graphics/drawing/RenderTrace.h"
#include "engine/ui/UIFixture.h"
#include "engine/ui/canvas/CanvasScaler.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/Slider.h"
#include "engine/ui/graphics/BaseMeshEffect.h"
#include "engine/ui/graphics/Mask.h"
#include "engine/ui/graphics/RawImage.h"
#include "engine/ui/graphics/RectMask2D.h"
#include "engine/ui/graphics/Text.h"
#include "engine/ui/layout/HorizontalOrVerticalLayoutGroup.h"
#include "support/AllocationCounter.h"

namespace engine {
namespace {

const Color ink{0.13f, 0.16f, 0.22f, 1}, paper{0.98f, 0.95f, 0.88f, 1}, accent{0.93f, 0.55f, 0.2f, 1},
    leaf{0.35f, 0.65f, 0.4f, 1};

// Builds a whole screen in its constructor, so each test begins with the same picture. The helpers
// AddAt, AddPanel, AddText, AddButton and AddSlider make the elements, and Draw renders them and
// keeps the pixels for PixelAt.
class ScreenTest : public UIFixture {
protected:
    // The order counts: the shaders must exist before AddWorld looks them up by name, and the
    // rounded sprite before the first panel uses it. The message box comes last because its shade
    // has to lie over the other parts.
    ScreenTest() : UIFixture(false) {
        for (const char* name : {"Lit", "Sky"})
            shaders.push_back(Shader::Create(ReadFile(Path(SOURCE_DIR) / "shaders" / (std::string(name) + ".shader")).value()));
        // Matches the height alone, so a wider screen shows more room and not larger elements.
        canvas->owner.AddComponent<CanvasScaler>()->matchWidthOrHeight = 1;
        rounded = Sprite::Create(RoundedSquare());
        // One pixel more than the radius of 11, so the whole corner stays in the part of the
        // sprite that is not stretched.
        rounded->border = {12, 12, 12, 12};
        AddWorld();
        AddBadge();
        AddMap();
        AddChat();
        AddSkills();
        AddMessageBox();
    }

    // Draws a white square with round corners and soft edges, working out for each pixel how far
    // it lies outside the shape.
    static Ref<Texture> RoundedSquare() {
        constexpr int size = 32;
        constexpr float radius = 11;
        Ref<Texture> texture = Texture::Create(size, size);
        texture->wrap = TextureWrap::Clamp;
        std::vector<Color32> pixels;
        for (int y = 0; y < size; ++y)
            for (int x = 0; x < size; ++x) {
                // Measured from the middle of the pixel, and folded by abs so that one corner
                // stands for all four. The pixel {0, 0} gives {15.5, 15.5}.
                const Vector2 fromMiddle = glm::abs(Vector2(x, y) + 0.5f - size / 2.0f);
                // Negative inside. For {15.5, 15.5} it is the length of {10.5, 10.5}, about 14.85,
                // minus 11, so 3.85 outside. In the middle of an edge it is 10.5 - 11 = -0.5.
                const float outside = glm::length(glm::max(fromMiddle - (size / 2.0f - radius), Vector2(0.0f))) - radius;
                // The alpha falls from 1 to 0 within one pixel around the edge: -0.5 gives 1, and
                // 3.85 is clamped to 0.
                pixels.push_back(Color{1, 1, 1, Clamp01(0.5f - outside)});
            }
        texture->SetPixels(pixels);
        return texture;
    }

    void AddShape(const Ref<Mesh>& mesh, Vector3 position, Vector3 scale, const Color& color) {
        SceneObject& object = SceneObject::Create(mesh->name);
        object.AddComponent<MeshFilter>()->mesh = mesh;
        // A material for each object, since the colour is stored in it and would otherwise be
        // shared.
        const Ref<Material> material = Material::Create(Shader::Find("Scene/Lit"));
        material->properties.SetColor("_Color", color);
        object.AddComponent<MeshRenderer>()->SetMaterial(material);
        object.GetTransform().SetPosition(position);
        object.GetTransform().SetLocalScale(scale);
    }

    // Gives the UI a lit background: a sky, a ground, a row of nine trees and two houses. The
    // shaders must have been created before.
    void AddWorld() {
        Camera& camera = *SceneObject::Create("Camera").AddComponent<Camera>();
        camera.GetTransform().SetPosition({0, 5, -9});
        camera.GetTransform().LookAt({0, 1, 2});
        SceneObject& sun = SceneObject::Create("Sun");
        sun.AddComponent<Light>();
        sun.GetTransform().SetForward({0.5f, -1, 0.4f});
        RenderSettings::Current().sky = Material::Create(Shader::Find("Scene/Sky"));
        AddShape(Mesh::Plane(), {0, 0, 5}, {6, 1, 3}, leaf);
        for (int i = -4; i <= 4; ++i) {
            AddShape(Mesh::Cylinder(), {i * 3.0f, 0.5f, 9}, {0.4f, 0.5f, 0.4f}, {0.5f, 0.35f, 0.25f, 1});
            AddShape(Mesh::Sphere(), {i * 3.0f, 1.8f, 9}, Vector3(2), {0.3f, 0.6f, 0.35f, 1});
        }
        // The step of 2 leaves out 0, so there is one house on either side and the middle stays
        // free.
        for (int i = -1; i <= 1; i += 2) {
            AddShape(Mesh::Cube(), {i * 5.0f, 1, 3}, {2.4f, 2, 2}, paper);
            AddShape(Mesh::Cube(), {i * 5.0f, 2.2f, 3}, {2.8f, 0.4f, 2.4f}, {0.75f, 0.3f, 0.25f, 1});
        }
    }

    /// Adds an object of that size. `corner` is its anchor in the parent, and `place` the distance from there to the right and
    /// up.
    static SceneObject& AddAt(const std::string& name, SceneObject& parent, Vector2 corner, Vector2 place, Vector2 size) {
        SceneObject& object = SceneObject::Create(name, &parent);
        auto& rect = *object.AddComponent<RectTransform>();
        rect.SetAnchors(corner, corner);
        // The pivot is the same corner as the anchor, so {1, 1} with the place {-20, -20} leaves a
        // margin of 20 at the top and right whatever the size is.
        rect.SetPivot(corner);
        rect.SetAnchoredPosition(place);
        rect.SetSizeDelta(size);
        return object;
    }
    // Sliced keeps the round corners at their size while the middle stretches, so one small sprite
    // serves panels of different sizes. `rounded` must be set before.
    SceneObject& AddPanel(const std::string& name, SceneObject& parent, Vector2 corner, Vector2 place, Vector2 size,
                          const Color& color) {
        SceneObject& object = AddAt(name, parent, corner, place, size);
        Image& image = AddImage(object, color);
        image.SetSprite(rounded);
        image.SetType(ImageType::Sliced);
        return object;
    }
    static Text& AddText(SceneObject& parent, Vector2 corner, Vector2 place, Vector2 size, const std::string& words, int fontSize,
                         const Color& color, TextAnchor anchor) {
        Text& text = *AddAt("Text", parent, corner, place, size).AddComponent<Text>();
        text.SetText(words);
        text.SetFontSize(fontSize);
        text.SetColor(color);
        text.SetAlignment(anchor);
        return text;
    }
    // The object is named after its words, and the tests find it by that path. Changed words need
    // a changed path there.
    Button& AddButton(SceneObject& parent, Vector2 corner, Vector2 place, const std::string& words, const Color& color) {
        SceneObject& object = AddPanel(words, parent, corner, place, {180, 64}, color);
        AddText(object, {0.5f, 0.5f}, {0, 0}, {180, 64}, words, 28, white, TextAnchor::MiddleCenter);
        return *object.AddComponent<Button>();
    }
    Slider& AddSlider(SceneObject& parent, Vector2 corner, Vector2 place, Vector2 size, float value, const Color& color) {
        SceneObject& bar = AddPanel("Slider", parent, corner, place, size, ink);
        // Six units smaller and centred, which leaves a dark rim of 3 around the fill.
        SceneObject& area = AddAt("Area", bar, {0.5f, 0.5f}, {0, 0}, size - Vector2(6));
        // Its size starts at nothing, because the slider lays out the fill by its value.
        SceneObject& fill = AddPanel("Fill", area, {0.5f, 0.5f}, {0, 0}, {0, 0}, color);
        Slider& slider = *bar.AddComponent<Slider>();
        slider.SetFillRect(&RectOf(fill));
        slider.SetValue(value);
        return slider;
    }

    void AddBadge() {
        SceneObject& badge = AddPanel("Badge", canvas->owner, {0, 1}, {20, -20}, {380, 110}, {ink.r, ink.g, ink.b, 0.75f});
        SceneObject& frame = AddPanel("Frame", badge, {0, 0.5f}, {12, 0}, {86, 86}, white);
        // Cuts the square portrait to the round corners of the frame.
        frame.AddComponent<Mask>();
        RawImage* portrait = AddAt("Portrait", frame, {0.5f, 0.5f}, {0, 0}, {86, 86}).AddComponent<RawImage>();
        const Ref<Texture> face = Texture::Create(2, 2);
        face->wrap = TextureWrap::Clamp;
        // One colour for each row of two pixels, so the colours change in one direction only.
        face->SetPixels(std::array{Color32(accent), Color32(accent), Color32(paper), Color32(paper)});
        portrait->SetTexture(face);
        AddText(badge, {0, 1}, {112, -10}, {250, 40}, "云中鹤  <color=#ffc870>Lv 12</color>", 26, white, TextAnchor::MiddleLeft);
        AddSlider(badge, {0, 0}, {112, 16}, {250, 26}, 0.7f, leaf);
    }

    void AddMap() {
        // Each half is 86 wide and 14 from its side. 14 + 86 = 100 is the middle of the map, where
        // the halves must meet.
        SceneObject& map = AddPanel("Map", canvas->owner, {1, 1}, {-20, -20}, {200, 200}, paper);
        AddText(map, {0.5f, 0}, {0, 8}, {180, 34}, "桃花岛 (128, 64)", 20, ink, TextAnchor::MiddleCenter);
        // Two halves of one area, side by side.
        for (const float side : {0.0f, 1.0f})
            AddImage(AddAt("Half", map, {side, 1}, {side > 0 ? -14 : 14, -14}, {86, 138}), leaf);
    }

    void AddChat() {
        SceneObject& chat = AddPanel("Chat", canvas->owner, {0, 0}, {20, 20}, {400, 130}, {ink.r, ink.g, ink.b, 0.75f});
        SceneObject& view = AddAt("View", chat, {0.5f, 0.5f}, {0, 0}, {380, 114});
        // The list is 200 high and hangs on the bottom of a view of 114, so its upper 86 units are
        // cut off here.
        view.AddComponent<RectMask2D>();
        SceneObject& list = AddAt("List", view, {0, 0}, {0, 0}, {380, 200});    // longer than the view
        auto& rows = *list.AddComponent<VerticalLayoutGroup>();
        // Lines fill the width but are not spread over the height, so they stay packed at the
        // lower end like the latest lines of a chat.
        rows.SetChildForceExpand(true, false);
        rows.SetChildAlignment(TextAnchor::LowerLeft);
        for (const char* line :
             {"这一行在上面，看不见", "又一行", "<color=#8fd0ff>[世界]</color> 有人一起打塔吗？",
              "<color=#9be08f>[队伍]</color> 来了来了", "<color=#ffc870>[系统]</color> 获得 桃花 x3", "Hello, world!"})
            AddText(list, {0, 1}, {0, 0}, {380, 26}, line, 20, white, TextAnchor::MiddleLeft);
    }

    void AddSkills() {
        for (int i = 0; i < 4; ++i) {
            // Steps of 96 to the left leave gaps of 10 between the squares of 86.
            SceneObject& skill = AddPanel("Skill", canvas->owner, {1, 0}, {-20.0f - i * 96, 20}, {86, 86}, i % 2 ? accent : leaf);
            SceneObject& wait = AddAt("Wait", skill, {0.5f, 0.5f}, {0, 0}, {70, 70});
            Image& shade = AddImage(wait, {0, 0, 0, 0.5f});
            shade.SetType(ImageType::Filled);
            shade.SetFillOrigin(2);
            // Covers 0, 0.3, 0.6 and 0.9 of the squares, so the empty fill is drawn too.
            shade.SetFillAmount(i * 0.3f);
            AddText(skill, {0.5f, 0.5f}, {0, 0}, {86, 86}, std::to_string(i * 3), 30, white, TextAnchor::MiddleCenter)
                .owner.AddComponent<Outline>();
        }
    }

    void AddMessageBox() {
        // Stretched over the whole canvas and added last, so it darkens what was added before. The
        // box is its child and is drawn above it, undimmed.
        SceneObject& shade = SceneObject::Create("Shade", &canvas->owner);
        auto& cover = *shade.AddComponent<RectTransform>();
        cover.SetAnchors({0, 0}, {1, 1});
        cover.SetOffsets({0, 0}, {0, 0});
        AddImage(shade, {0, 0, 0, 0.2f});
        // The top edge lies at 360 / 2 - 20 = 160 above the middle of the screen. A test finds the
        // title by this, so both must change together.
        SceneObject& box = AddPanel("Message box", shade, {0.5f, 0.5f}, {0, -20}, {600, 360}, paper);
        SceneObject& head = AddPanel("Head", box, {0.5f, 1}, {0, 0}, {600, 72}, ink);
        AddText(head, {0.5f, 0.5f}, {0, 0}, {560, 60}, "进入游戏", 34, white, TextAnchor::MiddleCenter);
        AddText(box, {0.5f, 1}, {0, -92}, {520, 110},
                "服务器即将维护，请在<color=#c0392b>十分钟</color>内完成当前任务。是否现在返回登录界面？\nSettings: volume 40 %",
                24, ink, TextAnchor::UpperLeft);
        AddSlider(box, {0.5f, 0}, {0, 120}, {520, 26}, 0.4f, accent);
        AddButton(box, {0, 0}, {40, 30}, "取消", {0.55f, 0.57f, 0.6f, 1});
        AddButton(box, {1, 0}, {-40, 30}, "确定", accent);
    }

    // The frame has to run between the new size and the rendering, or the layout would still fit
    // the old size. A failed ASSERT here ends just this function, and the test goes on.
    void Draw(int width, int height) {
        Screen::Resize(width, height);
        RunFrame();
        Graphics::Render();
        pixels = Screen::ReadPixels();
        const Path folder = Path(BUILD_DIR) / "pictures";
        std::filesystem::create_directories(folder);
        ASSERT_TRUE(Screen::SavePicture(folder / Format("screen {0}x{1}.png", width, height)));
    }
    // Rows count from the bottom, and fractions are cut off. The point must lie on the screen, and
    // the screen must still have the size of the last Draw.
    Color32 PixelAt(Vector2 point) const {
        return pixels[static_cast<int>(point.y) * Screen::GetWidth() + static_cast<int>(point.x)];
    }

    Ref<Sprite> rounded;
    // The picture of the last Draw, replaced by the next one.
    std::vector<Color32> pixels;
};

TEST_F(ScreenTest, LooksTheSameOnPhonesAndTablets) {
    for (const auto& [width, height] : {std::pair(1560, 720), std::pair(1280, 720), std::pair(1024, 768)}) {
        SCOPED_TRACE(testing::Message() << width << " x " << height);
        Draw(width, height);
        // The canvas is 750 units high at any size, so a unit is 0.96 pixels on a height of 720
        // and 1.024 on 768.
        const float unit = height / 750.0f;
        // The map is 20 units from the right edge, and its halves meet without a seam.
        const Vector2 mapCorner = Vector2(width, height) - 20 * unit;
        // Takes units to the left and down from the top right corner of the map. A negative `left`
        // is a point outside of the map.
        const auto fromCorner = [&](float left, float down) { return PixelAt(mapCorner - Vector2(left, down) * unit); };
        // 3 units in is still the paper rim. The black shade with an alpha of 0.2 leaves 0.8 of
        // its brightness.
        EXPECT_NEAR(fromCorner(3, 100).r, paper.r * 255 * 0.8f, 1);
        EXPECT_GT(std::abs(fromCorner(-3, 100).r - fromCorner(3, 100).r), 20);
        // Runs across the middle at 100, where a gap or an overlap would show as another colour.
        for (float x = 20; x < 180; ++x) EXPECT_EQ(fromCorner(x, 80), fromCorner(20, 20));
        // The strokes of the title are pure white. They would be grey if they were not aligned to pixels.
        const Vector2 title(width / 2.0f, height / 2.0f + 124 * unit);
        int whitePixels = 0;
        for (float x = -60; x < 60; ++x)
            for (float y = -18; y < 18; ++y) whitePixels += PixelAt(title + Vector2(x, y)) == Color32(white);
        EXPECT_GT(whitePixels, 400);
    }
}

TEST_F(ScreenTest, LooksTheSameWithACameraOfItsOwn) {
    Draw(1280, 720);
    // A copy, since the next Draw overwrites `pixels`.
    const std::vector<Color32> over = pixels;
    for (const bool isOrthographic : {true, false}) {
        Camera& camera = *SceneObject::Create("UI camera").AddComponent<Camera>();
        // Clears the depth but not the colours, and with the higher depth this camera draws after
        // the first one, so the world stays visible behind the UI.
        camera.clearMode = CameraClear::Depth;
        camera.depth = 1;
        camera.isOrthographic = isOrthographic;
        // Far above the lit scene, so that its objects do not come into this view.
        camera.GetTransform().SetPosition({0, 1000, 0});
        canvas->SetMode(CanvasMode::Camera);
        canvas->SetWorldCamera(&camera);
        Draw(1280, 720);
        int differences = 0;
        // Compares the red channel and forgives steps of 2, since the other path of rendering may
        // round differently. 100 is a tiny part of the 921600 pixels.
        for (std::size_t i = 0; i < pixels.size(); ++i) differences += std::abs(pixels[i].r - over[i].r) > 2;
        EXPECT_LT(differences, 100) << isOrthographic;
        // Removed before the next turn, which would otherwise draw with two UI cameras.
        DestroyNow(&camera.owner);
    }
}

TEST_F(ScreenTest, ASteadyFrameAllocatesNothing) {
    Device::Set(nullptr);    // a driver may allocate memory
    RunFrame();
    Click(EventSystem::FindPlaceToTap("Canvas/Shade/Message box/确定").value());    // the mouse stays over it
    // Proves that the click has met the button, so the frames below include a selected control.
    ASSERT_TRUE(EventSystem::Current()->GetSelectedObject());
    // The touch is not ended, so it stays down during the measured frames.
    Input::BeginTouch(1, {20, 20});
    RectTransform &badge = RectOf(*Scene::Find("Canvas/Badge")), &list = RectOf(*Scene::Find("Canvas/Chat/View/List"));
    int before = 0;
    for (int frame = 0; frame < 20; ++frame) {
        // The first ten frames may still allocate while buffers grow to their size. From here on
        // the count must stand still.
        if (frame == 10) before = CountAllocations();
        // Moves by one unit to and fro, so there is work to do in each frame. Both places have
        // occurred before the counting starts.
        badge.SetAnchoredPosition({20 + frame % 2, -20});
        list.SetAnchoredPosition({0, frame % 2});
        RunFrame();
        Graphics::Render();
    }
    EXPECT_EQ(CountAllocations(), before);
}

TEST_F(ScreenTest, LeavesTheSameTraceWithAndWithoutAGpu) {
    const auto draw = [] {
        std::string trace;
        // The trace goes into a local string, so the writing must be turned off again before the
        // function returns.
        RenderTrace::WriteTo(&trace);
        Graphics::Render();
        RenderTrace::WriteTo(nullptr);
        // Cuts off the first line. Without a line break in the trace, substr would throw, so an
        // empty trace cannot pass.
        return trace.substr(trace.find('\n'));    // without the number of the frame
    };
    RunFrame();
    const std::string trace = draw();
    // Makes sure that the trace includes the UI, as two traces that lack it could be equal as
    // well.
    EXPECT_THAT(trace, testing::HasSubstr("UI/Font"));
    Device::Set(nullptr);
    // No frame runs between the two renderings, so the device is the one thing that differs.
    EXPECT_EQ(draw(), trace);
}

}    // namespace
}    // namespace engine
