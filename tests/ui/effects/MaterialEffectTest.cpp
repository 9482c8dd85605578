// What "UI/Effect" draws, pixel by pixel, and which graphics share its materials.
#include "engine/ui/graphics/Mask.h"
#include "engine/ui/graphics/RectMask2D.h"
#include "support/CapturedLog.h"
#include "ui/effects/EffectFixture.h"
#include "ui/effects/materials/UIBlur.h"
#include "ui/effects/materials/UIClipModifier.h"
#include "ui/effects/materials/UIGrayscale.h"
#include "ui/effects/materials/UIInnerBevel.h"
#include "ui/effects/materials/UIOverlayTexture.h"

namespace client {
namespace {

using testing::ElementsAre;

class MaterialEffectTest : public DrawnEffectFixture {
protected:
    Image& ShowPlain(const Color32& color) {
        return Show(Draw(40, 40, [&](int, int) { return color; }));
    }

    /// The sum of the red values in a rectangle.
    int SumOf(int left, int bottom, int right, int top) const {
        int sum = 0;
        for (int y = bottom; y < top; ++y)
            for (int x = left; x < right; ++x) sum += At(x, y).r;
        return sum;
    }
    // Counts living objects, so pending destroys are finished first. Otherwise materials that were
    // already given up would still count.
    static int CountMaterials() {
        FinishDestroys();
        FinishDestroys();
        return Object::CountByType()["Material"];
    }
    // Keeps the material's order of keywords, on which the ElementsAre checks below depend.
    static std::vector<std::string> KeywordsOf(const Material& material) {
        std::vector<std::string> names;
        for (const Keyword& keyword : material.GetKeywords()) names.emplace_back(keyword.GetName());
        return names;
    }
};

// Alpha is not compared. The channels are promoted to int before the subtraction, so a negative
// difference does not wrap around.
MATCHER_P2(IsNear, color, tolerance, "") {
    return std::abs(arg.r - color.r) <= tolerance && std::abs(arg.g - color.g) <= tolerance &&
           std::abs(arg.b - color.b) <= tolerance;
}

TEST_F(MaterialEffectTest, EqualGraphicsAreOneMaterialAndOneDraw) {
    const Ref<Sprite> sprite = Sprite::Create(Texture::Create(4, 4));
    std::vector<int> materials;    // alive after each round
    // The masked case runs twice. Its first round may leave materials that are kept for reuse, so
    // the last line compares the two masked rounds: a leak would make the second count higher.
    for (const bool isMasked : {false, true, false, true}) {
        SceneObject& parent = Add("parent", {0, 0, 400, 300});
        if (isMasked) {
            AddImage(parent);
            parent.AddComponent<Mask>();
        }
        std::vector<Image*> images;
        for (int i = 0; i < 99; ++i) {
            // Pictures of 38 x 28 in cells of 40 x 30 never overlap.
            Image& image = *images.emplace_back(&AddImage(Add("image", parent, {i % 10 * 40.0f, i / 10 * 30.0f, 38, 28})));
            image.SetSprite(sprite);
            image.owner.AddComponent<UIGrayscale>()->SetGrayScale(255);
            image.owner.AddComponent<UIBlur>()->SetBlur(2.7f);
            image.owner.AddComponent<UIInnerBevel>();
        }
        RunFrame();
        Clone(images[0]->owner, &parent);    // uses the material, too
        RunFrame();
        EXPECT_EQ(UIEffectMaterials::Count(), 1u);
        EXPECT_EQ(CollectDraws().size(), isMasked ? 3u : 1u) << "with the mask, and its end";

        // One different value makes a second key, and the other graphics keep the first material.
        images[50]->owner.GetComponent<UIGrayscale>()->SetGrayScale(128);
        RunFrame();
        EXPECT_EQ(UIEffectMaterials::Count(), 2u);
        Destroy(&parent);
        RunFrame();
        // With the last user gone, the shared materials are given up as well.
        EXPECT_EQ(UIEffectMaterials::Count(), 0u);
        RunFrame();
        materials.push_back(CountMaterials());
    }
    EXPECT_EQ(materials[3], materials[1]);
}

TEST_F(MaterialEffectTest, EachEffectWritesItsPartOfTheKey) {
    Image& image = ShowPlain({255, 255, 255});
    auto& blur = *image.owner.AddComponent<UIBlur>();
    auto& gray = *image.owner.AddComponent<UIGrayscale>();
    // A reference into the component, so later changes of the effects show without asking again.
    const auto& key = image.owner.GetComponent<UIMaterialEffect>()->GetMaterialKey();
    // The material is rebuilt in a frame, so a frame must run before it is read.
    const auto material = [&] {
        RunFrame();
        return image.GetRenderer().GetMaterial();
    };
    EXPECT_EQ(material()->name, "UI/Default") << "nothing is wanted yet";
    // The key holds the distance in a byte: 2.7 is cut to 2, 300 wraps to 300 - 256 = 44, and a
    // value that is no number becomes 0.
    blur.SetBlur(2.7f);
    EXPECT_EQ(key.BlurDistance, 2);
    blur.SetBlur(300);
    EXPECT_EQ(key.BlurDistance, 44);
    EXPECT_THAT(KeywordsOf(*material()), ElementsAre("UIEFFECT_BLUR"));
    EXPECT_EQ(material()->GetFloat("_BlurDistance"), 44);
    blur.SetBlur(std::numeric_limits<float>::quiet_NaN());
    EXPECT_EQ(key.BlurDistance, 0);

    gray.SetGrayScale(255);
    EXPECT_THAT(KeywordsOf(*material()), ElementsAre("UIEFFECT_GRAYSCALE"));
    // Full gray has a keyword of its own. Other strengths use the mixing one, with the share of
    // colour that remains: 1 - 128 / 255, about 0.5.
    gray.SetGrayScale(128);
    EXPECT_THAT(KeywordsOf(*material()), ElementsAre("UIEFFECT_GRAYSCALE_LERP"));
    EXPECT_FLOAT_EQ(material()->GetFloat("_GrayLerp"), 1 - 128 / 255.0f);
    // The blur is 0 by now, so without the gray effect nothing asks for a special material.
    DestroyNow(&gray);
    EXPECT_EQ(material()->name, "UI/Default");

    // An effect may be added before its graphic.
    SceneObject& late = Add("late", {0, 0, 40, 40});
    auto& early = *late.AddComponent<UIGrayscale>();
    AddImage(late);
    RunFrame();
    early.SetGrayScale(255);
    RunFrame();
    EXPECT_THAT(KeywordsOf(*late.GetComponent<Image>()->GetRenderer().GetMaterial()), ElementsAre("UIEFFECT_GRAYSCALE"));

    auto& overlay = *image.owner.AddComponent<UIOverlayTexture>();
    auto& bevel = *image.owner.AddComponent<UIInnerBevel>();
    overlay.overlayTexture = Texture::White();
    overlay.speed = 1;
    // The fields of the overlay are plain members, and Refresh carries them into the key.
    overlay.Refresh();
    blur.SetBlur(1);
    // The order of the keywords is fixed. The blur was set last and still comes first.
    EXPECT_THAT(KeywordsOf(*material()), ElementsAre("UIEFFECT_BLUR", "UIEFFECT_OVERLAY_ANIMATION", "UIEFFECT_INNER_BEVEL"));
    SceneObject& page = Add("page", {0, 0, 40, 40});
    // The clone begins inactive, so its effects can be switched off before it is ever shown.
    page.SetActive(false);
    SceneObject& clone = Clone(image.owner, &page);
    bevel.SetEnabled(false);
    overlay.SetEnabled(false);
    overlay.speed = 0;
    // Refreshing an effect that is disabled must not write it into the key again.
    overlay.Refresh();
    EXPECT_THAT(KeywordsOf(*material()), ElementsAre("UIEFFECT_BLUR"));

    // A clone begins with the key of its original, which has these effects enabled.
    clone.GetComponent<UIInnerBevel>()->SetEnabled(false);
    clone.GetComponent<UIOverlayTexture>()->SetEnabled(false);
    page.SetActive(true);
    RunFrame();
    EXPECT_THAT(KeywordsOf(*clone.GetComponent<Image>()->GetRenderer().GetMaterial()), ElementsAre("UIEFFECT_BLUR"));
}

TEST_F(MaterialEffectTest, AMaterialIsGivenBackOnce) {
    UIEffectMaterialKey key;
    EXPECT_FALSE(UIEffectMaterials::Get(key));
    key.GrayScale = 7;
    // NaN is not equal to itself, so a key compared by plain float equality would not be found
    // again. The second Get must return the same material.
    key.OverlaySpeed = std::numeric_limits<float>::quiet_NaN();
    const Ref<Material> material = UIEffectMaterials::Get(key);
    EXPECT_EQ(UIEffectMaterials::Get(key), material);
    CapturedLog log;
    // Two calls of Get took the material twice, so two calls of Free give it back without a
    // message. The third has no entry left to release.
    UIEffectMaterials::Free(material);
    UIEffectMaterials::Free(material);
    EXPECT_THAT(log.Take(), ElementsAre());
    UIEffectMaterials::Free(material);
    EXPECT_THAT(log.Take(), ElementsAre("Can not find the material key."));
    FinishDestroys();
    // The reference does not keep the material alive. It turns empty once the object is destroyed.
    EXPECT_FALSE(material);

    // Without the shader there is no material. When the shader is loaded again, materials in use get the new one.
    const Ref<Material> held = UIEffectMaterials::Get(key);
    DestroyNow(shaders.back());
    // A Get that fails must not count as a use. Only the one before and the one after do, so two
    // calls of Free bring the count down to 0.
    EXPECT_FALSE(UIEffectMaterials::Get(key));
    EXPECT_THAT(log.Take(), ElementsAre("Can not found shader: 'UI/Effect'"));
    shaders.back() = Shader::Create(ReadFile(Path(SOURCE_DIR) / "shaders/UIEffect.shader").value());
    EXPECT_EQ(UIEffectMaterials::Get(key), held);
    EXPECT_EQ(held->GetShader(), shaders.back());
    UIEffectMaterials::Free(held);
    UIEffectMaterials::Free(held);
    EXPECT_EQ(UIEffectMaterials::Count(), 0u);
}

TEST_F(MaterialEffectTest, AClipModifierLeavesNothingBehind) {
    Image& image = ShowPlain({255, 255, 255});
    RunFrame();
    const int before = CountMaterials();
    auto& modifier = *image.owner.AddComponent<UIClipModifier>();
    for (int i = 0; i < 20; ++i) {
        // Asks for a new material in each of the 20 frames. If the old ones were kept, the count
        // below would rise by 20 instead of 1.
        image.MarkMaterialDirty();
        RunFrame();
        EXPECT_THAT(KeywordsOf(*image.GetRenderer().GetMaterial()), ElementsAre("ENABLE_UI_CLIP"));
    }
    EXPECT_EQ(CountMaterials(), before + 1);
    Destroy(&modifier);
    RunFrame();
    RunFrame();
    EXPECT_EQ(CountMaterials(), before);
    EXPECT_EQ(image.GetRenderer().GetMaterial()->name, "UI/Default");
}

TEST_F(MaterialEffectTest, ABlurReachesAsManyPixelsOfTheTextureAsItSays) {
    // White on the right half. The texture is red around the picture, which must not be visible.
    const Ref<Texture> texture = Draw(80, 40, [](int x, int y) {
        return x < 10 || x >= 70 || y < 5 || y >= 35 ? Color32(255, 0, 0) : x < 40 ? Color32(0, 0, 0) : Color32(255, 255, 255);
    });
    Image& image = AddImage(Add("picture", {100, 100, 60, 30}));
    // The sprite begins 10 pixels into the texture, so the edge at 40 is 30 pixels into the
    // picture, at x = 130 on the screen.
    image.SetSprite(Sprite::Create(texture, {10, 5, 60, 30}));
    auto& blur = *image.owner.AddComponent<UIBlur>();
    for (const int distance : {1, 4, 10, 20}) {
        blur.SetBlur(static_cast<float>(distance));
        Render();
        for (int x = 101; x < 160; ++x) {
            // Brightness may only rise to the right, give or take 3 steps of rounding.
            EXPECT_GE(At(x, 115).r + 3, At(x - 1, 115).r) << x;
            // The picture is black and white, so red above green would mean that the surrounding
            // texture leaks in.
            EXPECT_EQ(At(x, 115).r, At(x, 115).g) << x;
            // Beyond the distance nothing may change: with 4, pixels below 125 stay black and
            // those above 134 stay white.
            if (x < 130 - distance - 1 || x > 130 + distance) {
                EXPECT_EQ(At(x, 115).r, x < 130 ? 0 : 255) << x;
            }
        }
        // Half the distance from the edge the blur must be visible on both sides: with 10, at x =
        // 124 and x = 135.
        EXPECT_GT(At(130 - distance / 2 - 1, 115).r, 10) << distance;
        EXPECT_LT(At(130 + distance / 2, 115).r, 245) << distance;
        // The blur is symmetric, so what the white side loses at the edge the black side gains.
        EXPECT_NEAR(At(129, 115).r + At(130, 115).r, 255, 12) << distance;
        EXPECT_NEAR(At(159, 100).r, 255, 1) << "up to the corner";
    }
}

TEST_F(MaterialEffectTest, LettersBlurOverTheirOwnEdges) {
    // Removes its text after rendering. The pixels were copied by Render and stay for the checks.
    const auto draw = [&](float distance) {
        Text& text = AddText({100, 100, 100, 60}, "HI", 40);
        text.owner.AddComponent<UIBlur>()->SetBlur(distance);
        Render();
        DestroyNow(&text.owner);
    };
    draw(0);
    const std::vector<Color32> sharp = pixels;
    const int ink = SumOf(90, 90, 210, 170);
    // Starts inside out, so the first pixel with ink sets the edges. The height field holds the
    // topmost row with ink and not a size, as y only grows, so its mean with area.y is the middle
    // row.
    Rectangle area{400, 300, 0, 0};
    for (int y = 0; y < 300; ++y)
        for (int x = 0; x < 400; ++x)
            if (At(x, y).r > 0) {
                area.x = std::min<float>(area.x, x);
                area.y = std::min<float>(area.y, y);
                area.width = x;
                area.height = y;
            }
    draw(5);
    const int left = static_cast<int>(area.x), middle = static_cast<int>((area.y + area.height) / 2);
    EXPECT_GT(At(left - 2, middle).r, 5) << "out of the box of the letter";
    EXPECT_EQ(At(left - 7, middle).r, 0) << "and not farther";
    EXPECT_NEAR(SumOf(80, 80, 220, 180), ink, ink * 0.06f) << "no light is lost, and no neighbour in the texture shows";
    // The light that spreads outward is missing just inside of the edge.
    EXPECT_LT(At(left + 2, middle).r, sharp[middle * 400 + left + 2].r);
}

TEST_F(MaterialEffectTest, GrayIsAsBrightAsTheColour) {
    Image& image = ShowPlain({200, 100, 50});
    auto& gray = *image.owner.AddComponent<UIGrayscale>();
    // The weighted sum is 59.8 + 58.7 + 5.7 = 124.2, cut to 124.
    const int light = static_cast<int>(200 * 0.299f + 100 * 0.587f + 50 * 0.114f);
    gray.SetGrayScale(255);
    Render();
    EXPECT_THAT(At(120, 120), IsNear(Color32(light, light, light), 2));
    // 102 / 255 = 0.4, so red goes from 200 to 0.6 * 200 + 0.4 * 124, about 170.
    gray.SetGrayScale(102);    // two fifths
    Render();
    EXPECT_THAT(At(120, 120),
                IsNear(Color32(Color::Mix(Color32(200, 100, 50).ToColor(), Color32(light, light, light).ToColor(), 0.4f)), 2));

    Text& text = AddText({200, 100, 100, 60}, "█", 40);
    text.SetColor(Color32(200, 100, 50).ToColor());
    text.owner.AddComponent<UIGrayscale>()->SetGrayScale(255);
    Render();
    int brightest = 0;
    // Takes the brightest pixel of a row, because the sides of a letter may be blended with the
    // black ground.
    for (int x = 200; x < 300; ++x) brightest = std::max<int>(brightest, At(x, 140).r);
    EXPECT_NEAR(brightest, light, 2) << "letters too";
}

TEST_F(MaterialEffectTest, AnOverlayBlendsInThreeModesAndMoves) {
    Image& image = ShowPlain({200, 100, 0});
    auto& overlay = *image.owner.AddComponent<UIOverlayTexture>();
    overlay.overlayTexture = Draw(4, 4, [](int, int) { return Color32(100, 100, 200, 128); });
    struct Case {
        ColorModeEnum mode;
        Color32 color;
    };
    // The overlay is half opaque, so it brings (50, 50, 100) to the colour (200, 100, 0). Blending
    // halves the base: 100 + 50 = 150 for red. Adding gives 200 + 50 = 250. Screen takes the
    // product off the sum: 250 - 200 * 50 / 255 = 211.
    for (const Case& each : {Case{ColorModeEnum::Blend, {150, 100, 100}}, Case{ColorModeEnum::Additive, {250, 150, 100}},
                             Case{ColorModeEnum::Screen, {211, 130, 100}}}) {
        overlay.colorMode = each.mode;
        overlay.Refresh();
        Render();
        EXPECT_THAT(At(120, 120), IsNear(each.color, 2)) << static_cast<int>(each.mode);
    }

    // A stripe at the left of the overlay goes a quarter of the width to the right in a quarter of a second.
    overlay.overlayTexture = Draw(40, 1, [](int x, int) { return x < 4 ? Color32(0, 0, 255) : Color32(0, 0, 0); });
    overlay.textureMode = UIOverlayTexture::TextureModeEnum::GlobalFullRect;
    overlay.colorMode = ColorModeEnum::Blend;
    overlay.MarkVerticesDirty();
    // Finds the first pixel where blue begins, with the left neighbour of the first pixel taken
    // from the right end. It gives the offset in the picture, or -1 if there is no stripe.
    const auto findStripe = [&] {
        Render();
        for (int x = 100; x < 140; ++x)
            if (At(x, 120).b > 128 && At(x == 100 ? 139 : x - 1, 120).b <= 128) return x - 100;
        return -1;
    };
    overlay.Refresh();
    EXPECT_EQ(findStripe(), 0);
    overlay.speed = 0.5f;
    overlay.Refresh();
    const int first = findStripe();
    // Each search renders one frame, and 0.5 * 0.1 * 40 pixels is 2. Adding 40 before the
    // remainder keeps the result positive if the stripe has passed the right end between the two
    // frames.
    EXPECT_NEAR((findStripe() - first + 40) % 40, 2, 1) << "a tenth of a second at half a width a second";

    // Dark at both ends, so it has no edge where it repeats, and neither do its mipmaps.
    overlay.overlayTexture = Texture::Create(40, 40, TextureFormat::Rgba8, true);
    std::vector<Color32> bright;
    for (int i = 0; i < 40 * 40; ++i) bright.emplace_back(0, 0, i % 40 >= 10 && i % 40 < 30 ? 255 : 0);
    overlay.overlayTexture->SetPixels(bright);
    overlay.speed = 0.25f;    // a pixel a frame
    overlay.Refresh();
    for (int frame = 0; frame < 2; ++frame) {
        Render();
        int edges = 0;
        // Counts changes between light and dark around a closed ring. One band has two, and a seam
        // where the texture repeats would add more.
        for (int x = 100; x < 140; ++x) edges += (At(x, 120).b > 64) != (At(x == 100 ? 139 : x - 1, 120).b > 64);
        EXPECT_EQ(edges, 2);
    }
}

TEST_F(MaterialEffectTest, ABevelIsLitFromTheUpperLeft) {
    // The right and top edges are exclusive, so each probe lies on the second pixel from its side:
    // 101 and 138 for a picture from 100 to 140.
    const auto expectBevel = [&](int left, int bottom, int right, int top) {
        Render();
        const int x = (left + right) / 2, y = (bottom + top) / 2;
        EXPECT_THAT(At(x, y), IsNear(Color32(0, 0, 255), 2)) << "the middle";
        EXPECT_THAT(At(left + 1, y), IsNear(Color32(255, 0, 0), 2)) << "left";
        EXPECT_THAT(At(x, top - 2), IsNear(Color32(255, 0, 0), 2)) << "top";
        EXPECT_THAT(At(right - 2, y), IsNear(Color32(0, 255, 0), 2)) << "right";
        EXPECT_THAT(At(x, bottom + 1), IsNear(Color32(0, 255, 0), 2)) << "bottom";
    };
    const auto add = [](SceneObject& object) {
        auto& bevel = *object.AddComponent<UIInnerBevel>();
        bevel.highlightColor = {1, 0, 0, 1};
        bevel.shadowColor = {0, 1, 0, 1};
        bevel.bevelDirectionAndDepth = {3, 3};
        bevel.Refresh();
    };
    Image& image = ShowPlain({0, 0, 255});
    add(image.owner);
    expectBevel(100, 100, 140, 140);
    // The bevel turns with the picture.
    RectOf(image.owner).SetLocalRotation(AngleAxis(180, forward));
    Render();
    // Half a turn around the middle takes the lit left side to the right and the lit top to the
    // bottom.
    EXPECT_THAT(At(138, 120), IsNear(Color32(255, 0, 0), 2));
    EXPECT_THAT(At(120, 101), IsNear(Color32(255, 0, 0), 2));
    EXPECT_THAT(At(101, 120), IsNear(Color32(0, 255, 0), 2));
    const std::vector<Color32> turned = pixels;
    SceneObject::Create("UILayer", &SceneObject::Create("GameRoot"));
    Graphic::CanvasTemplate = SceneObject::CreateTemplate("Canvas");
    Graphic::CanvasTemplate->AddComponent<Canvas>();
    image.SetUseOverrideCanvas(true);
    Render();
    // The template is static, so it is cleared for later tests, and ahead of the assertion, which
    // would leave the test if it failed.
    Graphic::CanvasTemplate = nullptr;
    ASSERT_TRUE(image.srpGraphic);
    EXPECT_EQ(pixels, turned) << "with an order of its own too";
    // The search below takes any blue on the screen, and this picture is blue too.
    image.owner.SetActive(false);

    Text& text = AddText({200, 100, 100, 60}, "█", 40);
    text.SetColor({0, 0, 1, 1});
    Render();
    Rectangle area{400, 300, 0, 0};
    for (int y = 0; y < 300; ++y)
        for (int x = 0; x < 400; ++x)
            if (At(x, y).b > 128) area = {std::min<float>(area.x, x), std::min<float>(area.y, y), x + 1.0f, y + 1.0f};
    // The bevel comes after the box is measured, because it recolours the sides and they would no
    // longer count as blue.
    add(text.owner);
    expectBevel(area.x, area.y, area.width, area.height);
}

TEST_F(MaterialEffectTest, AllEffectsTogetherAreClippedByBothKindsOfMasks) {
    const Ref<Texture> texture =
        Draw(60, 60, [](int x, int y) { return Color32(x * 4, 255 - y * 4, (x / 8 + y / 8) % 2 * 255); });
    const auto addEffects = [&](SceneObject& object) {
        object.AddComponent<UIBlur>()->SetBlur(3);
        object.AddComponent<UIGrayscale>()->SetGrayScale(200);
        auto& overlay = *object.AddComponent<UIOverlayTexture>();
        overlay.overlayTexture = texture;
        overlay.colorMode = ColorModeEnum::Screen;
        overlay.speed = 1;
        overlay.Refresh();
        object.AddComponent<UIInnerBevel>();
    };
    for (const bool isStencil : {false, true}) {
        SceneObject& view = Add("view", {100, 100, 30, 30});
        if (isStencil) {
            // Black, so the picture of the mask adds no red to the sums.
            AddImage(view, {0, 0, 0, 1});
            view.AddComponent<Mask>();
        } else {
            view.AddComponent<RectMask2D>();
        }
        // The content sticks out of the view by 15 on every side, so there is something to clip.
        Image& image = AddImage(Add("picture", view, {-15, -15, 60, 60}));
        image.SetSprite(Sprite::Create(texture));
        addEffects(image.owner);
        Text& text = *Add("text", view, {-15, -15, 60, 60}).AddComponent<Text>();
        text.SetText("████");
        text.SetFontSize(30);
        addEffects(text.owner);
        Render();
        // Requires an average red of more than 40 in the view. Without it, an empty screen would
        // pass the equality below.
        EXPECT_GT(SumOf(100, 100, 130, 130), 30 * 30 * 40);
        EXPECT_EQ(SumOf(0, 0, 400, 300), SumOf(100, 100, 130, 130)) << (isStencil ? "Mask" : "RectMask2D");
        DestroyNow(&view);
    }

    // The graphic of a mask may have effects of its own, in any order of creation.
    SceneObject& view = Add("view", {100, 100, 60, 60});
    AddImage(view).SetSprite(
        Sprite::Create(Draw(60, 60, [](int x, int) { return x < 30 ? Color32(255, 0, 0) : Color32(0, 0, 0, 0); })));
    view.AddComponent<Mask>();
    view.AddComponent<UIGrayscale>()->SetGrayScale(255);
    // Covers the lower half of the mask. The upper half shows the mask's own picture, with red
    // turned to 255 * 0.299 = 76.
    AddImage(Add("inside", view, {0, 0, 60, 30}));
    Render();
    EXPECT_THAT(At(110, 150), IsNear(Color32(76, 76, 76), 2));
    EXPECT_EQ(At(110, 110), Color32(255, 255, 255));
    // The mask is transparent in its right half, so the child is cut off there.
    EXPECT_EQ(At(150, 110).r, 0);
}

}    // namespace
}    // namespace client
