// Gradients, shapes and layers, against numbers worked out by hand.
#include "ui/effects/EffectFixture.h"
#include "ui/effects/materials/UIInnerBevel.h"
#include "ui/effects/materials/UIOverlayTexture.h"
#include "ui/effects/meshes/UICurvedText.h"
#include "ui/effects/meshes/UICylinderText.h"
#include "ui/effects/meshes/UIDepthEffect.h"
#include "ui/effects/meshes/UIFlippable.h"
#include "ui/effects/meshes/UIGradient.h"
#include "ui/effects/meshes/UIImageMirror.h"
#include "ui/effects/meshes/UILetterSpacing.h"
#include "ui/effects/meshes/UIOuterBevel.h"
#include "ui/effects/meshes/UISkew.h"

namespace client {
namespace {

using testing::ElementsAre;

class ShapeEffectTest : public EffectFixture {
protected:
    /// A picture of 100 x 60 with its pivot in the middle: corners at -50 and 50, -30 and 30.
    Image& AddPicture() {
        Image& image = AddImage(Add("picture", {100, 100, 100, 60}));
        image.SetSprite(Sprite::Create(Texture::Create(4, 4)));
        return image;
    }
    // Each quad has six corners, two triangles that share a diagonal. A picture goes clockwise
    // from its bottom left: bottom left, top left, top right, top right, bottom right, bottom
    // left. A letter goes clockwise too, but starts at its top left, so index 1 is the top right
    // corner of a letter and the top left one of a picture.
    static std::vector<Vector2> PlacesOf(Component& component) {
        std::vector<Vector2> places;
        for (const UIVertex& corner : CornersOf(component)) places.emplace_back(corner.position);
        return places;
    }
    static std::vector<int> RedsOf(Component& component) {
        std::vector<int> reds;
        for (const UIVertex& corner : CornersOf(component)) reds.push_back(corner.color.r);
        return reds;
    }
    /// The rectangle around `count` quads from `quad` on.
    static Rectangle AreaOf(const std::vector<UIVertex>& corners, std::size_t quad, std::size_t count = 1) {
        // Both arguments count quads while the list holds corners: quad 16 with a count of 2 takes
        // the corners 96 to 107.
        return BoundsOf(std::span(corners).subspan(quad * 6, count * 6));
    }
};

TEST_F(ShapeEffectTest, AFlippedPictureStaysInItsRectangle) {
    Image& picture = AddPicture();
    RectOf(picture.owner).SetPivot({0, 0});    // corners at 0 and 100, 0 and 60
    auto& flip = *picture.owner.AddComponent<UIFlippable>();
    const std::tuple<bool, bool, Vector2, Vector2> cases[] = {{false, false, {0, 0}, {100, 60}},
                                                              {true, false, {100, 0}, {0, 60}},
                                                              {false, true, {0, 60}, {100, 0}},
                                                              {true, true, {100, 60}, {0, 0}}};
    // Corners 0 and 2 lie on a diagonal, so they show both flips. A horizontal flip turns x into
    // 100 - x and leaves y alone: 0, 0 goes to 100, 0.
    for (const auto& [horizontal, vertical, first, third] : cases) {
        flip.horizontal = horizontal;
        flip.veritical = vertical;
        flip.MarkVerticesDirty();
        EXPECT_EQ(PlacesOf(picture)[0], first);
        EXPECT_EQ(PlacesOf(picture)[2], third);
    }
}

TEST_F(ShapeEffectTest, GradientsRunOverEachQuadOrOverAll) {
    using Mode = UIGradient::GradientModeEnum;
    using Direction = UIGradient::GradientDirectionEnum;
    // Red is 255 at the start and 0 at the end. The text stands in the left third of its rectangle.
    Text& text = AddText({0, 0, 300, 100}, "HH", 50);
    const std::vector<Vector2> places = PlacesOf(text);
    UIGradient& onText = *text.owner.AddComponent<UIGradient>();
    UIGradient& onPicture = *AddPicture().owner.AddComponent<UIGradient>();
    EXPECT_THAT(RedsOf(onPicture), ElementsAre(0, 255, 255, 255, 0, 0)) << "from the top, as it starts";
    EXPECT_THAT(RedsOf(onText), ElementsAre(255, 255, 0, 0, 0, 255, 255, 255, 0, 0, 0, 255));

    onPicture.gradientDirection = onText.gradientDirection = Direction::Horizontal;
    onPicture.MarkVerticesDirty();
    onText.MarkVerticesDirty();
    EXPECT_THAT(RedsOf(onPicture), ElementsAre(255, 255, 0, 0, 0, 255));
    EXPECT_THAT(RedsOf(onText), ElementsAre(255, 0, 0, 0, 255, 255, 255, 0, 0, 0, 255, 255));

    // Corner 0 is at the left edge of the first letter and corner 7 at the right edge of the
    // second. The full rectangle is 300 wide and starts at -150, so there a corner at x = -50
    // would have 255 * (1 - 100 / 300) = 170.
    for (const auto& [mode, left, width] : {std::tuple(Mode::GlobalTextArea, places[0].x, places[7].x - places[0].x),
                                            std::tuple(Mode::GlobalFullRect, -150.0f, 300.0f)}) {
        onText.gradientMode = mode;
        onText.MarkVerticesDirty();
        const std::vector<int> reds = RedsOf(onText);
        for (std::size_t i = 0; i < reds.size(); ++i) EXPECT_NEAR(reds[i], 255 * (1 - (places[i].x - left) / width), 1) << i;
    }
}

TEST_F(ShapeEffectTest, AGradientJoinsTheColourOfTheGraphic) {
    using Mode = UIGradient::ColorModeEnum;
    Image& image = AddPicture();
    image.SetColor(Color32(100, 200, 255, 128).ToColor());
    UIGradient& gradient = *image.owner.AddComponent<UIGradient>();
    gradient.vertex1 = gradient.vertex2 = Color32(200, 100, 0, 255).ToColor();
    const auto color = [&](Mode mode, bool useGraphicAlpha) {
        gradient.colorMode = mode;
        gradient.useGraphicAlpha = useGraphicAlpha;
        gradient.MarkVerticesDirty();
        return CornersOf(gradient)[0].color;
    };
    EXPECT_EQ(color(Mode::Override, true), Color32(200, 100, 0, 128));
    EXPECT_EQ(color(Mode::Override, false), Color32(200, 100, 0, 255));
    // Sums stop at 255: 100 + 200 and 200 + 100 are both 300.
    EXPECT_EQ(color(Mode::Additive, false), Color32(255, 255, 255, 255));
    // 100 * 200 / 255 and 200 * 100 / 255 both give 78, and the alpha is 128 * 255 / 255 = 128.
    // With useGraphicAlpha the alpha of the graphic is multiplied in once more: 128 * 128 / 255
    // gives 64.
    EXPECT_EQ(color(Mode::Multiply, false), Color32(78, 78, 0, 128));
    EXPECT_EQ(color(Mode::Multiply, true), Color32(78, 78, 0, 64));
}

TEST_F(ShapeEffectTest, ASkewPullsAtTheCorners) {
    UISkew& skew = *AddPicture().owner.AddComponent<UISkew>();
    skew.upperRightOffset = {10, 4};
    skew.lowerLeftOffset = {0, -6};
    EXPECT_THAT(PlacesOf(skew), ElementsAre(Vector2(-50, -36), Vector2(-50, 30), Vector2(60, 34), Vector2(60, 34),
                                            Vector2(50, -30), Vector2(-50, -36)));

    // Letters move according to their position in the whole rectangle, or in the area of the text.
    Text& text = AddText({0, 0, 300, 100}, "HH", 50);
    const std::vector<Vector2> before = PlacesOf(text);
    UISkew& onText = *text.owner.AddComponent<UISkew>();
    onText.upperLeftOffset = onText.lowerLeftOffset = {0, 12};
    // Both left corners rise by 12 and the right ones stay, so the rise falls in a straight line
    // from 12 at x = -150 to 0 at x = 150. A corner at x = -50 rises by 12 * 200 / 300 = 8.
    EXPECT_NEAR(PlacesOf(onText)[1].y - before[1].y, 12 * (150 - before[1].x) / 300, 0.01f);
    onText.skewMode = UISkew::SkewMode::TextArea;
    onText.MarkVerticesDirty();
    const std::vector<Vector2> skewed = PlacesOf(onText);
    EXPECT_NEAR(skewed[0].y - before[0].y, 12, 0.01f);
    EXPECT_NEAR(skewed[7].y - before[7].y, 0, 0.01f);
}

TEST_F(ShapeEffectTest, MirrorImagesFillTheRectangle) {
    using Mode = UIImageMirror::MirrorModeType;
    Image& image = AddPicture();
    UIImageMirror& mirror = *image.owner.AddComponent<UIImageMirror>();
    // No mode has been set yet, and only the width is doubled, so the mirror starts out as a
    // horizontal one.
    EXPECT_EQ(GetPreferredSize(RectOf(image.owner), RectAxis::Horizontal), 8) << "of a picture of four pixels";
    EXPECT_EQ(GetPreferredSize(RectOf(image.owner), RectAxis::Vertical), 4);
    struct Part {
        Rectangle area;
        Vector2 uvAtBottomLeft;    // which corner of the picture lies there
    };
    // A part that is not mirrored has 0, 0 at its bottom left. A horizontal mirror image has u = 1
    // there and a vertical one v = 1, so the same edge of the picture lies on both sides of a
    // seam: u = 1 between left and right, v = 0 between top and bottom.
    const std::pair<Mode, std::vector<Part>> cases[] = {
        {Mode::Horizontal, {{{-50, -30, 50, 60}, {0, 0}}, {{0, -30, 50, 60}, {1, 0}}}},
        {Mode::Vertical, {{{-50, 0, 100, 30}, {0, 0}}, {{-50, -30, 100, 30}, {0, 1}}}},
        {Mode::Quad,
         {{{-50, 0, 50, 30}, {0, 0}}, {{0, 0, 50, 30}, {1, 0}}, {{-50, -30, 50, 30}, {0, 1}}, {{0, -30, 50, 30}, {1, 1}}}}};
    for (const auto& [mode, parts] : cases) {
        mirror.mirrorMode = mode;
        mirror.MarkVerticesDirty();
        const std::vector<UIVertex> corners = CornersOf(mirror);
        ASSERT_EQ(corners.size(), parts.size() * 6);
        for (std::size_t i = 0; i < parts.size(); ++i) {
            const Rectangle area = AreaOf(corners, i);
            EXPECT_EQ(area, parts[i].area) << static_cast<int>(mode) << " " << i;
            for (std::size_t corner = i * 6; corner < i * 6 + 6; ++corner)
                if (Vector2(corners[corner].position) == area.Position()) {
                    EXPECT_EQ(Vector2(corners[corner].uv0), parts[i].uvAtBottomLeft) << static_cast<int>(mode) << " " << i;
                }
        }
    }
    image.SetType(ImageType::Sliced);
    // The mirror does not repeat a sliced image: one quad is left, not the 24 corners of the Quad
    // mode that the loop set last.
    EXPECT_EQ(CornersOf(mirror).size(), 6u);
}

TEST_F(ShapeEffectTest, TextsFollowACurveOrACylinder) {
    Text& text = AddText({0, 0, 300, 100}, "HHH", 50);
    const std::vector<Vector2> before = PlacesOf(text);
    // Corner 13 is the top right one of the third letter, 2 * 6 + 1, so this is the width of the
    // text and not of the rectangle.
    const float left = before[0].x, width = before[13].x - left;
    UICurvedText& curved = *text.owner.AddComponent<UICurvedText>();
    curved.strength = 40;
    const auto expectRise = [&](auto riseAt) {
        const std::vector<Vector2> places = PlacesOf(curved);
        for (std::size_t i = 0; i < places.size(); ++i) EXPECT_NEAR(places[i].y - before[i].y, riseAt(before[i].x), 0.05f) << i;
    };
    const auto arch = [](float t) { return 2 * t - 2 * t * t; };    // the default curve: 0.5 in the middle
    expectRise([&](float x) { return 40 * arch((x - left) / width); });
    curved.curveMode = UICurvedText::CurveModeEnum::FullRect;
    curved.frequency = 0.5f;
    curved.phase = 1;
    curved.MarkVerticesDirty();
    // The phase is added before the frequency is applied: t goes from 0.5 * (0 + 1) = 0.5 at the
    // left edge to 0.5 * (1 + 1) = 1 at the right one, so the rise starts at 20 and ends at 0.
    expectRise([&](float x) { return 40 * arch(0.5f * ((x + 150) / 300 + 1)); });
    // The curve must go first, or the cylinder would bend corners that no longer match `before`.
    DestroyNow(&curved);

    UICylinderText& cylinder = *text.owner.AddComponent<UICylinderText>();
    cylinder.radius = 100;
    const std::vector<UIVertex> corners = CornersOf(cylinder);
    // The old x becomes a length along the circle, so x / radius is the angle: x = 0 goes to z =
    // -100, and x = 50 goes to x = 100 * sin(0.5) = 47.9 and z = -87.8.
    for (std::size_t i = 0; i < corners.size(); ++i)
        EXPECT_LT(glm::distance(corners[i].position,
                                Vector3(100 * std::sin(before[i].x / 100), before[i].y, -100 * std::cos(before[i].x / 100))),
                  0.01f)
            << i;
}

TEST_F(ShapeEffectTest, AnOuterBevelPutsFiveLayersUnderTheGraphic) {
    Image& image = AddPicture();
    image.SetColor({0, 0, 1, 0.5f});
    image.owner.AddComponent<UIOverlayTexture>();    // adds the material effect, and writes "uv1"
    UIOuterBevel& bevel = *image.owner.AddComponent<UIOuterBevel>();
    bevel.bevelDirectionAndDepth = {4, 8};
    bevel.highlightColor = {1, 0, 0, 1};
    const std::vector<UIVertex> corners = CornersOf(bevel);
    ASSERT_EQ(corners.size(), 36u);
    // Three dark layers come first, then two in the highlight colour, and last the graphic itself,
    // unmoved and drawn over them. All six take on the alpha of the image: 255 * 0.5 gives 128.
    const Vector2 moves[6] = {{3, -6}, {4, 4}, {-2, -8}, {-4, 4}, {-2, 8}, {0, 0}};
    const Color32 colors[6] = {{0, 0, 0, 128},   {0, 0, 0, 128},   {0, 0, 0, 128},
                               {255, 0, 0, 128}, {255, 0, 0, 128}, {0, 0, 255, 128}};
    for (std::size_t layer = 0; layer < 6; ++layer) {
        EXPECT_EQ(AreaOf(corners, layer).Position(), Vector2(-50, -30) + moves[layer]) << layer;
        EXPECT_EQ(corners[layer * 6].color, colors[layer]) << layer;
        // Only the graphic itself has overlay coordinates; in the five layers they are zero.
        EXPECT_EQ(corners[layer * 6].uv1 == Vector4(0.0f), layer < 5) << layer;
    }
}

TEST_F(ShapeEffectTest, DepthComesFromTheLettersAndNotFromTheirOutline) {
    Text& text = AddText({0, 0, 300, 100}, "HH", 50);
    const std::vector<UIVertex> plain = CornersOf(text);
    const Rectangle area = AreaOf(plain, 0, 2);
    text.owner.AddComponent<Outline>();
    UIDepthEffect& depth = *text.owner.AddComponent<UIDepthEffect>();
    depth.directionAndDepth = {-4, 8};
    depth.effectColor = {1, 0, 0, 1};
    std::vector<UIVertex> corners = CornersOf(depth);
    ASSERT_EQ(corners.size(), 9u * 12) << "four layers, four of the outline, the letters";
    for (std::size_t layer = 0; layer < 4; ++layer) {
        // The offset grows in four equal steps: -4, 8 makes -1, 2 for the first layer and -4, 8
        // for the fourth. Each layer has two quads, one for each letter.
        EXPECT_EQ(AreaOf(corners, layer * 2, 2).Position(), area.Position() + Vector2(-1, 2) * (layer + 1.0f)) << layer;
        EXPECT_EQ(corners[layer * 12].color, Color32(255, 0, 0)) << layer;
    }
    EXPECT_EQ(corners[4 * 12].color, Color32(0, 0, 0, 128));
    // The letters are the ninth group, so they start at quad 8 * 2 = 16, and they have not moved.
    EXPECT_EQ(AreaOf(corners, 16, 2), area);

    // The deepest layer is smaller: by 10 at the left and right, and by 6 at the top and bottom.
    depth.directionAndDepth = {0, 0};
    depth.depthPerspectiveStrength = {20, 12};
    depth.MarkVerticesDirty();
    corners = CornersOf(depth);
    // The fourth layer starts at quad 3 * 2 = 6. With no offset only the shrinking is left, and it
    // is shared by two sides: 20 / 2 = 10 and 12 / 2 = 6.
    const Rectangle deepest = AreaOf(corners, 6, 2);
    EXPECT_NEAR(deepest.x, area.x + 10, 0.01f);
    EXPECT_NEAR(deepest.Right(), area.Right() - 10, 0.01f);
    EXPECT_NEAR(deepest.y, area.y + 6, 0.01f);
    EXPECT_NEAR(deepest.Top(), area.Top() - 6, 0.01f);

    depth.onlyInitialCharactersGenerateDepth = false;
    depth.MarkVerticesDirty();
    // Each of the five groups, four of the outline and one of the letters, now has four layers and
    // itself: 5 * 5 = 25.
    EXPECT_EQ(CornersOf(depth).size(), 25u * 12) << "the outline has a depth too";

    UIDepthEffect& onPicture = *AddPicture().owner.AddComponent<UIDepthEffect>();
    EXPECT_EQ(CornersOf(onPicture).size(), 6u) << "there are no letters";
    onPicture.onlyInitialCharactersGenerateDepth = false;
    onPicture.MarkVerticesDirty();
    EXPECT_EQ(CornersOf(onPicture).size(), 30u);
}

TEST_F(ShapeEffectTest, TheShaderLearnsWhereOverlayAndBevelLie) {
    using Mode = UIOverlayTexture::TextureModeEnum;
    const auto overlayUvs = [](Component& component) {
        std::vector<Vector2> uvs;
        for (const UIVertex& corner : CornersOf(component)) uvs.emplace_back(corner.uv1);
        return uvs;
    };
    Text& text = AddText({0, 0, 200, 100}, "H", 50);
    const std::vector<Vector2> places = PlacesOf(text);
    UIOverlayTexture& overlay = *text.owner.AddComponent<UIOverlayTexture>();
    const std::vector<Vector2> whole{{0, 1}, {1, 1}, {1, 0}, {1, 0}, {0, 0}, {0, 1}};
    EXPECT_EQ(overlayUvs(overlay), whole);
    // With a single letter the area of the text is the quad itself, so the coordinates stay the
    // same.
    overlay.textureMode = Mode::GlobalTextArea;
    overlay.MarkVerticesDirty();
    EXPECT_EQ(overlayUvs(overlay), whole);
    overlay.textureMode = Mode::GlobalFullRect;
    overlay.MarkVerticesDirty();
    const std::vector<Vector2> uvs = overlayUvs(overlay);
    // The rectangle goes from -100, -50 to 100, 50, so a place at 0, 0 would get the coordinates
    // 0.5, 0.5.
    for (std::size_t i = 0; i < uvs.size(); ++i)
        EXPECT_LT(glm::distance(uvs[i], (places[i] + Vector2(100, 50)) / Vector2(200, 100)), 1e-5f) << i;

    // One corner of the overlay has the coordinates 0, 0. A bevel must not take them for "no overlay".
    overlay.textureMode = Mode::Local;
    text.owner.AddComponent<UIInnerBevel>();
    EXPECT_EQ(overlayUvs(overlay), whole);
    // The first two numbers point from corner 0 to corner 1, and the last two a quarter turn to
    // the left of that. The picture below starts by going up instead of right, which gives 0, 1
    // and then -1, 0.
    EXPECT_EQ(CornersOf(overlay)[0].tangent, Vector4(1, 0, 0, 1)) << "to the right and up";

    UIInnerBevel& onPicture = *AddPicture().owner.AddComponent<UIInnerBevel>();
    const UIVertex corner = CornersOf(onPicture)[0];
    EXPECT_EQ(corner.tangent, Vector4(0, 1, -1, 0)) << "up and to the left";
    // Without an overlay component the bevel fills uv1 itself; above, it left the coordinates of
    // the overlay as they were.
    EXPECT_EQ(corner.uv1, Vector4(1, 1, 0, 0));
}

class DrawnShapeTest : public DrawnEffectFixture {
protected:
    /// For each letter, the first column of the screen that it covers, and the first one after it.
    std::vector<std::pair<int, int>> FindInk() {
        Render();
        std::vector<std::pair<int, int>> letters;
        for (int x = 0; x < 400; ++x) {
            bool hasInk = false;
            for (int y = 0; y < 300; ++y) hasInk |= At(x, y).r > 64;
            if (!hasInk) continue;
            // A column next to the last range extends it, and one empty column is enough to start
            // a new letter, so letters that touch count as one. Ink in the columns 7, 8 and 10
            // gives {7, 9} and {10, 11}.
            if (letters.empty() || letters.back().second < x) letters.emplace_back(x, x);
            letters.back().second = x + 1;
        }
        return letters;
    }
};

TEST_F(DrawnShapeTest, LettersStandWhereTheirEffectPutsThem) {
    Text& text = AddText({50, 100, 300, 60}, "III", 40);
    const auto plain = FindInk();
    ASSERT_EQ(plain.size(), 3u);
    auto& spacing = *text.owner.AddComponent<UILetterSpacing>();
    spacing.spacing = 0.25f;
    const auto spaced = FindInk();
    ASSERT_EQ(spaced.size(), 3u);
    // A spacing of 0.25 at a font size of 40 is 10 pixels, added once for each letter before: 0,
    // 10 and 20.
    for (int i = 0; i < 3; ++i) EXPECT_EQ(spaced[i].first - plain[i].first, 10 * i);
    DestroyNow(&spacing);

    // Some canvases are very near to their camera, and must still show the bent text.
    text.SetAlignment(TextAnchor::UpperCenter);
    const auto flat = FindInk();
    text.owner.AddComponent<UICylinderText>()->radius = 20;
    const auto bent = FindInk();
    ASSERT_FALSE(bent.empty());
    // Half the flat width divided by the radius is the angle of the outer edge. For a width of 40
    // that is 20 / 20 = 1, and the bent text would be 2 * 20 * sin(1) = 33.7 wide.
    EXPECT_NEAR(bent.back().second - bent.front().first, 2 * 20 * std::sin((flat.back().second - flat.front().first) / 40.0f), 2);
}

TEST_F(DrawnShapeTest, MirrorImagesMeetInTheMiddle) {
    // A quarter of the 40 x 30 picture shows one texel per pixel. Each texel has its own colour,
    // and the largest values, 19 * 12 = 228 and 14 * 16 = 224, still fit into a byte.
    const Ref<Texture> texture = Draw(20, 15, [](int x, int y) { return Color32(x * 12, y * 16, 100); });
    Image& image = AddImage(Add("picture", {100, 100, 40, 30}));
    image.SetSprite(Sprite::Create(texture));
    image.owner.AddComponent<UIImageMirror>()->mirrorMode = UIImageMirror::MirrorModeType::Quad;
    Render();
    for (int y = 0; y < 15; ++y)
        for (int x = 0; x < 20; ++x) {
            const Color32 expected(x * 12, (14 - y) * 16, 100);    // the picture fills the upper left quarter
            // The four pixels are mirror images of each other. For x = 0, y = 0 they are the
            // outermost corners; for x = 19, y = 14 they are the four around the centre, in
            // columns 119 and 120 and rows 114 and 115, and show texel 19, 0.
            for (const Color32& pixel : {At(100 + x, 129 - y), At(139 - x, 129 - y), At(100 + x, 100 + y), At(139 - x, 100 + y)})
                ASSERT_EQ(pixel, expected) << x << ", " << y;
        }
}

}    // namespace
}    // namespace client
