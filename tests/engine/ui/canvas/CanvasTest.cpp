/*
 * Checks how a canvas turns its elements into draws: what is joined, rebuilt, ordered, faded, cut,
 * scaled and hidden. The tests build elements with the fixture, let UI::Update rebuild what has
 * changed, then read the draw items and the meshes behind them. Sizes are mostly counted in
 * corners, four for each picture or letter. Draws updates the UI itself, while CollectDraws shows
 * the state of the last update.
 */
#include "engine/ui/UIFixture.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/canvas/CanvasScaler.h"
#include "engine/ui/graphics/BaseMeshEffect.h"
#include "engine/ui/graphics/Mask.h"
#include "engine/ui/graphics/RawImage.h"
#include "engine/ui/graphics/Text.h"

namespace engine {
namespace {

using testing::ElementsAre;

class CanvasTest : public UIFixture {
protected:
    /// "Default 4" is a draw of four corners with the material "UI/Default".
    std::vector<std::string> Draws() {
        UI::Update();
        std::vector<std::string> draws;
        for (const DrawItem& item : CollectDraws()) {
            // `first` and `count` are in indices, and a quad takes six of them, so a part with 120
            // indices in use has 20 quads and counts as 80 corners.
            const Mesh::Part& part = item.mesh->parts[item.part];
            int corners = 0;
            for (int i = part.first; i < part.first + part.count; i += 6)
                if (item.mesh->indices[i] != item.mesh->indices[i + 1]) corners += 4;    // otherwise it is spare room
            // Drops "UI/" from the material's name. A sorting order of 0 is left out, while a draw
            // with order 3 reads "White 4 at 3".
            draws.push_back(item.material->name.substr(3) + " " + std::to_string(corners) +
                            (item.sortingOrder ? " at " + std::to_string(item.sortingOrder) : ""));
        }
        return draws;
    }
    // Takes the first corner of the draw, found through the index buffer, so it speaks for the
    // whole draw only where all corners share a color.
    static Color32 ColorOf(const DrawItem& item) {
        return item.mesh->colors[item.mesh->indices[item.mesh->parts[item.part].first]];
    }
};

TEST_F(CanvasTest, NeighboursThatLookAlikeAreOneDraw) {
    for (int i = 0; i < 30; ++i) {
        // Three columns and ten rows: cell 4 stands at (130, 30). Steps of 130 x 30 leave gaps
        // between cells of 120 x 28, so no picture covers the text of another cell.
        SceneObject& cell = Add("cell", {i % 3 * 130.0f, i / 3 * 30.0f, 120, 28});
        AddImage(cell);
        Text& text = *Add("text", cell, {0, 0, 120, 28}).AddComponent<Text>();
        text.SetText("第一");
    }
    // All 30 pictures (30 * 4) can go below all 60 letters (60 * 4), although the hierarchy
    // alternates between them.
    EXPECT_THAT(Draws(), ElementsAre("White 120", "Font 240"));
    AddImage(Add("cover", {0, 0, 100, 100}));
    EXPECT_THAT(Draws(), ElementsAre("White 120", "Font 240", "White 4")) << "what covers texts can't go below them";
}

TEST_F(CanvasTest, ADestroyedScreenReleasesItsTextures) {
    AddImage(Add("ground", {0, 0, 400, 300}));
    // Destroy is deferred, so frames must run before the count. The first count also takes in the
    // textures that exist anyway, which is why the test compares with `before` and not with fixed
    // numbers.
    const auto countTextures = [] {
        RunFrame();
        RunFrame();
        return Object::CountByType()["Texture"];
    };
    const int before = countTextures();
    SceneObject& screen = Add("screen", {0, 0, 400, 300});
    // Each picture gets a texture of its own and the test keeps no reference to it, so the
    // sprite's image is what holds it.
    for (int i = 0; i < 5; ++i)
        AddImage(Add("picture", screen, {0, 0, 400, 300})).SetSprite(Sprite::Create(Texture::Create(4, 4)));
    EXPECT_EQ(countTextures(), before + 5);
    Destroy(&screen);
    EXPECT_EQ(countTextures(), before);
}

TEST_F(CanvasTest, OnlyWhatHasChangedIsBuiltAgain) {
    std::vector<SceneObject*> panels;
    for (int i = 0; i < 20; ++i) AddImage(*panels.emplace_back(&Add("panel", {0, i * 10.0f, 100, 10})));
    Text& text = *Add("text", *panels[0], {200, 0, 100, 100}).AddComponent<Text>();
    text.SetText("你好");
    Draws();
    Mesh* mesh = CollectDraws().front().mesh;
    // Overwrites every corner with a mark far off the screen, updates, and counts the corners that
    // no longer hold it. Those are the ones the update has written. This needs the canvas to keep
    // using the same mesh object, as `mesh` is fetched only once.
    const auto countBuiltCorners = [&] {
        const Vector3 mark(12345, 0, 0);
        std::fill(mesh->positions.begin(), mesh->positions.end(), mark);
        UI::Update();
        return mesh->positions.size() - std::count(mesh->positions.begin(), mesh->positions.end(), mark);
    };
    EXPECT_EQ(countBuiltCorners(), 0u);
    canvas->GetTransform().SetPosition({1, 2, 0});    // moves as a whole, and back to its place
    EXPECT_EQ(countBuiltCorners(), 0u);
    RectOf(*panels[0]).SetAnchoredPosition({60, 0});
    // Four corners of the panel and eight of its two letters.
    EXPECT_EQ(countBuiltCorners(), 12u) << "with the text on it";
    text.SetText("再见");
    EXPECT_EQ(countBuiltCorners(), 8u);
    // Setting the text it already has must not count as a change.
    text.SetText("再见");
    EXPECT_EQ(countBuiltCorners(), 0u);
    panels[7]->GetComponent<Image>()->SetColor({1, 0, 0, 1});
    EXPECT_EQ(countBuiltCorners(), 4u);

    // A longer text moves all other corners once. After that it has spare room.
    text.SetText("再见再见");
    // 20 panels with 80 corners and four letters with 16.
    EXPECT_EQ(countBuiltCorners(), 96u);
    text.SetText("再");
    EXPECT_EQ(countBuiltCorners(), 4u);
    // The room of the three missing letters stays in the mesh, but its quads are degenerate, so
    // Draws doesn't count them.
    EXPECT_THAT(Draws(), ElementsAre("White 80", "Font 4"));
    text.SetText("四个汉字");
    // Four letters fit into the room the text already has, so the 80 corners of the panels stay
    // untouched.
    EXPECT_EQ(countBuiltCorners(), 16u);
    EXPECT_THAT(Draws(), ElementsAre("White 80", "Font 16"));
}

TEST_F(CanvasTest, AnElementThatMovesOverOthersKeepsItsPlaceInTheOrder) {
    AddImage(Add("below", {0, 0, 50, 50}));
    Text& text = *Add("text", {100, 0, 50, 50}).AddComponent<Text>();
    text.SetText("中");
    SceneObject& above = Add("above", {200, 0, 50, 50});
    AddImage(above);
    for (int i = 0; i < 8; ++i) AddImage(Add("aside", {0, 100 + i * 10.0f, 10, 10}));
    // Ten pictures share one draw, since none that comes after the text overlaps it.
    EXPECT_THAT(Draws(), ElementsAre("White 40", "Font 4"));
    RectOf(above).SetAnchoredPosition({300, 25});
    EXPECT_THAT(Draws(), ElementsAre("White 40", "Font 4"));
    RectOf(above).SetAnchoredPosition({125, 25});
    // Only "below" may stay under the text. "above" and the eight pictures after it, nine in all,
    // go into a draw on top.
    EXPECT_THAT(Draws(), ElementsAre("White 4", "Font 4", "White 36")) << "it covers the text now";
    // Moving off the text again does not join the draws. Hiding takes four corners from the last
    // draw, and showing puts them back in the same place.
    RectOf(above).SetAnchoredPosition({300, 25});
    above.GetComponent<Image>()->SetIsForceRenderingOff(true);
    EXPECT_THAT(Draws(), ElementsAre("White 4", "Font 4", "White 32"));
    above.GetComponent<Image>()->SetIsForceRenderingOff(false);
    EXPECT_THAT(Draws(), ElementsAre("White 4", "Font 4", "White 36"));
}

TEST_F(CanvasTest, ANestedCanvasIsDrawnInItsPlaceUnlessItHasItsOwnOrder) {
    AddImage(Add("first", {0, 0, 10, 10}), {1, 0, 0, 1});
    Canvas& inner = AddCanvas("inner", &canvas->owner);
    AddImage(Add("inside", inner.owner, {0, 0, 10, 10}), {0, 1, 0, 1});
    AddImage(Add("last", {0, 0, 10, 10}), {0, 0, 1, 1});
    // Gives one letter for each quad in the order of drawing, and after each draw its sorting
    // order unless that is 0. The color test relies on the three pictures being pure red, green
    // and blue.
    const auto colors = [&] {
        UI::Update();
        std::string order;
        for (const DrawItem& item : CollectDraws()) {
            const Mesh::Part& part = item.mesh->parts[item.part];
            for (int i = part.first; i < part.first + part.count; i += 6) {
                const Color32 color = item.mesh->colors[item.mesh->indices[i]];
                order += color.r ? 'r' : color.g ? 'g' : 'b';
            }
            if (item.sortingOrder) order += std::to_string(item.sortingOrder);
        }
        return order;
    };
    EXPECT_EQ(colors(), "rgb");
    // Index 2 is behind "last", so the green picture is now drawn on top of the blue one.
    inner.owner.SetSiblingIndex(2);
    EXPECT_EQ(colors(), "rbg");
    canvas->SetSortingOrder(3);
    // The 3 appears twice because the nested canvas has a draw of its own, which takes over the
    // order of the outer canvas.
    EXPECT_EQ(colors(), "rb3g3");
    inner.SetOverrideSorting(true);
    inner.SetSortingOrder(9);
    EXPECT_EQ(colors(), "rb3g9");
    DestroyNow(&inner.owner);
    EXPECT_EQ(colors(), "rb3");
}

TEST_F(CanvasTest, ACanvasNeedsNoDepth) {
    Canvas& inner = AddCanvas("inner", &canvas->owner);
    // A depth scale of 0 makes the matrix impossible to invert, yet width and height are still
    // there to be seen.
    inner.GetTransform().SetLocalScale({2, 2, 0});
    AddImage(Add("icon", inner.owner, {10, 20, 30, 40}));
    EXPECT_THAT(Draws(), ElementsAre("White 4"));
}

TEST_F(CanvasTest, GroupsFadeTogether) {
    SceneObject& outer = Add("outer", {0, 0, 100, 100});
    SceneObject& inner = Add("inner", outer, {0, 0, 50, 50});
    AddImage(inner, {1, 1, 1, 0.5f});
    CanvasGroup& outerGroup = *outer.AddComponent<CanvasGroup>();
    CanvasGroup& innerGroup = *inner.AddComponent<CanvasGroup>();
    // Having no draw counts as alpha 0.
    const auto alpha = [&] {
        UI::Update();
        const std::vector<DrawItem> items = CollectDraws();
        return items.empty() ? 0 : ColorOf(items[0]).a;
    };
    // The color's own 0.5 * 255 is 127.5, rounded to 128. Two groups of 0.5 make it 31.9, so 32,
    // and one group makes it 63.75, so 64.
    EXPECT_EQ(alpha(), 128);
    outerGroup.SetAlpha(0.5f);
    innerGroup.SetAlpha(0.5f);
    EXPECT_EQ(alpha(), 32);
    innerGroup.SetIgnoringParents(true);
    EXPECT_EQ(alpha(), 64);
    innerGroup.SetEnabled(false);
    // A disabled group neither fades nor shields from its parents, so the 0.5 now comes from the
    // outer group instead.
    EXPECT_EQ(alpha(), 64);
    outerGroup.SetAlpha(0);
    EXPECT_EQ(alpha(), 0) << "what can't be seen is not drawn";
}

TEST_F(CanvasTest, ARectangleMaskCutsAndLeavesOutWhatIsOutside) {
    SceneObject& view = Add("view", {0, 0, 100, 100});
    view.AddComponent<RectMask2D>();
    RawImage& half = *Add("half", view, {50, 0, 100, 50}).AddComponent<RawImage>();
    RawImage& outside = *Add("outside", view, {0, 150, 50, 50}).AddComponent<RawImage>();
    std::vector<bool> changes;
    // Records each call, so the lists below also prove that the listener is told once for a change
    // and not on every update.
    outside.onCullStateChanged.AddListener([&](bool isCulled) { changes.push_back(isCulled); });
    UI::Update();
    EXPECT_THAT(changes, ElementsAre(true));
    EXPECT_FALSE(outside.GetRenderer().mesh) << "it is not even built";

    std::vector<DrawItem> items = CollectDraws();
    ASSERT_EQ(items.size(), 1u);
    Vector2 high(0.0f), highUv(0.0f);
    const Mesh& mesh = *items[0].mesh;
    for (const std::uint32_t index : mesh.indices) {
        // Goes through the indices, so corners that no quad uses don't count. The matrix turns the
        // positions into screen pixels.
        high = glm::max(high, Vector2(items[0].matrix * Vector4(mesh.positions[index], 1)));
        highUv = glm::max(highUv, mesh.uvs[0][index]);
    }
    // The element spans x 50 to 150 and the mask ends at 100. Half of the width is left, so u ends
    // at 0.5, while the full height keeps v at 1.
    EXPECT_EQ(high, Vector2(100, 50));
    EXPECT_EQ(highUv, Vector2(0.5f, 1)) << "the picture is cut, not squeezed";

    // Scrolled into view, the element is built and drawn. When the mask is disabled, nothing is clipped any more.
    RectOf(outside.owner).SetAnchoredPosition({25, 75});
    UI::Update();
    EXPECT_THAT(changes, ElementsAre(true, false));
    EXPECT_TRUE(outside.GetRenderer().mesh);
    // This place is outside the mask, so the element would be culled if the disabled mask still
    // had a say.
    RectOf(half.owner).SetAnchoredPosition({200, 200});
    view.GetComponent<RectMask2D>()->SetEnabled(false);
    UI::Update();
    EXPECT_FALSE(half.GetRenderer().HasClip() || half.GetRenderer().IsCulled());
}

TEST_F(CanvasTest, TheScalerFitsTheReferenceResolutionToTheScreen) {
    canvas->owner.AddComponent<CanvasScaler>()->referenceResolution = {800, 400};
    // A match of 0 follows the width: 400 / 800 is a scale of 0.5, and 300 / 0.5 gives 600 units.
    // A match of 1 follows the height: 300 / 400 is 0.75. In between, the mean is geometric:
    // scales of 2 and 1 at 0.5 give 1.414, and 1600 / 1.414 is 1131.37.
    const std::tuple<int, int, float, Vector2> cases[] = {
        {400, 300, 0.0f, {800, 600}},
        {400, 300, 1.0f, {533.333f, 400}},
        {1600, 800, 0.5f, {800, 400}},
        {1600, 400, 0.5f, {1131.37f, 282.843f}},
    };
    for (const auto& [width, height, match, units] : cases) {
        Screen::Resize(width, height);
        canvas->owner.GetComponent<CanvasScaler>()->matchWidthOrHeight = match;
        UI::Update();
        EXPECT_LT(glm::distance(RectOf(canvas->owner).GetSize(), units), 0.01f) << width << " x " << height;
        const auto corners = RectOf(canvas->owner).GetWorldCorners();
        // Corner 2 is the top right one. Whatever the units are, it must lie in the corner of the
        // screen.
        EXPECT_LT(glm::distance(Vector2(corners[2]), Vector2(width, height)), 0.01f);
    }
}

TEST_F(CanvasTest, LettersAreAlignedToPixelsWhereverTheirElementIs) {
    // An uneven scale and uneven places make sure that unrounded corners would fall between
    // pixels.
    canvas->SetScaleFactor(1.37f);
    SceneObject& label = Add("label", {10.3f, 20.7f, 99.5f, 33.3f});
    label.AddComponent<Text>()->SetText("清晰");
    const auto check = [&] {
        UI::Update();
        for (const DrawItem& item : CollectDraws())
            for (const Vector3& position : item.mesh->positions) {
                const Vector2 pixel(item.matrix * Vector4(position, 1));
                EXPECT_LT(glm::distance(pixel, glm::round(pixel)), 0.01f);
            }
    };
    check();
    RectOf(label).SetAnchoredPosition({31.41f, 59.26f});
    check();
    Canvas& inner = AddCanvas("inner", &canvas->owner);
    inner.GetTransform().SetLocalPosition({3.33f, 4.44f, 0});
    label.SetParent(&inner.owner);
    check();
    // This shifts the canvas by 4.44 * 1.37 = 6.08 pixels. Carrying the old mesh along would leave
    // the letters 0.08 pixels off, so they have to be aligned anew.
    inner.GetTransform().SetLocalPosition({7.77f, 4.44f, 0});
    check();
}

TEST_F(CanvasTest, EffectsChangeTheMeshInOrder) {
    SceneObject& object = Add("object", {0, 0, 10, 10});
    AddImage(object, {1, 0, 0, 0.5f});
    Shadow& shadow = *object.AddComponent<Shadow>();
    shadow.SetEffectColor({0, 0, 1, 0.5f});
    shadow.SetEffectDistance({2, -900});
    // Distances are limited to 600 in either direction, and the sign is kept.
    EXPECT_EQ(shadow.GetEffectDistance(), Vector2(2, -600));
    shadow.SetEffectDistance({2, -2});
    EXPECT_THAT(Draws(), ElementsAre("White 8"));
    const std::vector<DrawItem> items = CollectDraws();
    const DrawItem& item = items[0];
    // The picture's alpha multiplies that of the shadow: 0.5 * 0.5 * 255 is 63.75, rounded to 64.
    EXPECT_EQ(ColorOf(item), Color32(0, 0, 255, 64)) << "the shadow comes first and is as faint as the picture";
    object.AddComponent<Outline>();
    // The outline works on what the shadow has made: it keeps those 8 corners and adds four
    // copies, 5 * 8 = 40. Without the shadow it is 5 * 4 = 20.
    EXPECT_THAT(Draws(), ElementsAre("White 40"));
    shadow.SetEnabled(false);
    EXPECT_THAT(Draws(), ElementsAre("White 20"));
}

TEST_F(CanvasTest, ReasonsToHideAnElementDoNotUndoEachOther) {
    using Reason = CanvasRendererVisibles::RenderingReason;
    Image& image = AddImage(Add("image", {0, 0, 10, 10}));
    const int count = CanvasRendererVisibles::renderCount;
    CanvasRenderer& renderer = image.GetRenderer();
    EXPECT_FALSE(renderer.IsCulled());
    image.SetIsForceRenderingOff(true);
    // Setting and clearing one reason must leave the other in force, so the renderer stays culled
    // until the image itself is shown again.
    CanvasRendererVisibles::SetCull(renderer, true, Reason::Maskable);
    CanvasRendererVisibles::SetCull(renderer, false, Reason::Maskable);
    EXPECT_TRUE(renderer.IsCulled());
    EXPECT_FALSE(CanvasRendererVisibles::IsCull(renderer, Reason::Maskable));
    EXPECT_TRUE(CanvasRendererVisibles::IsCull(renderer, Reason::None));
    image.SetIsForceRenderingOff(false);
    EXPECT_FALSE(renderer.IsCulled());
    DestroyNow(&image.owner);
    EXPECT_EQ(CanvasRendererVisibles::renderCount, count - 1);

    SceneObject& neverOn = Add("never on", {0, 0, 10, 10});
    // Switched off before the image is added, so the image is never enabled. Its destruction must
    // not lower the count for something that was never counted.
    neverOn.SetActive(false);
    neverOn.AddComponent<Image>()->SetIsForceRenderingOff(true);
    DestroyNow(&neverOn);
    FinishDestroys();
    EXPECT_EQ(CanvasRendererVisibles::renderCount, count - 1);
}

TEST(MeshBuilder, QuadsOfFullAndSimpleVerticesAreTheSame) {
    std::array<UIVertex, 4> full;
    std::array<SimpleUIVertex, 4> simple;
    for (int i = 0; i < 4; ++i) {
        // Every corner gets values of its own, for example position (2, 4, 0), red 20 and uv1 of 2
        // for corner 2, so a swapped corner would show.
        full[i].position = simple[i].position = {i, i * i, 0};
        full[i].color = simple[i].color = Color32(10 * i, 0, 0);
        full[i].uv1 = simple[i].uv1 = Vector4(i);
    }
    MeshBuilder a, b;
    a.AddUIVertexQuadPosColorUV01(full);
    b.AddSimpleUIVertexQuadPosColorUV01(simple);
    EXPECT_EQ(a.positions, b.positions);
    EXPECT_EQ(a.colors, b.colors);
    EXPECT_EQ(a.uvs, b.uvs);
    EXPECT_EQ(a.indices, b.indices);
}

}    // namespace
}    // namespace engine
