// The spotlight: numbers worked out by hand, and pixels.
#include "ui/widgets/GuideMask.h"

#include "support/CapturedLog.h"
#include "ui/TemplateFixture.h"

namespace client {
namespace {

// Closes a light around a target and compares the numbers in the material, and the rendered
// pixels, with values worked out from the target's rectangle. AddMask creates the target and a
// mask over the whole screen, DoChangeEffect starts the effect, and frames advance it through a
// wait and then a shrinking radius. All masks made by AddMask share one material, so Get reads
// what the mask wrote last. A test that adds several masks destroys the old one and its target
// first.
class GuideMaskTest : public TemplateFixture {
protected:
    GuideMaskTest() : TemplateFixture(false) {
        shader = Shader::Create(ReadFile(Path(SOURCE_DIR) / "shaders/UIGuideMask.shader").value());
        material = Material::Create(shader.Get());
        camera = SceneObject::Create("UICamera").AddComponent<Camera>();
        camera->GetTransform().SetPosition({0, 0, -100});
        camera->isOrthographic = true;
        camera->clearMode = CameraClear::Color;
        // Pure green lies behind the canvas, so a pixel with full green is one the mask lets
        // through.
        camera->background = {0, 1, 0, 1};
        canvas->SetMode(CanvasMode::Camera);
        canvas->SetWorldCamera(camera);
        RunFrame();
    }
    /// Adds a mask over the whole screen, for a target at that place.
    GuideMask& AddMask(const Rectangle& place) {
        target = &Add("Target", place);
        SceneObject& object = Show(
            R"({"rect": [0, 0, 400, 300], "components": [{"type": "Image", "raycastTarget": false}, {"type": "GuideMask"}]})");
        // The material must be in place before the effect starts, because the mask looks for it
        // then.
        object.GetComponent<Image>()->SetMaterial(material);
        auto& mask = *object.GetComponent<GuideMask>();
        mask.uiRect = &RectOf(*target);
        mask.rootRect = &RectOf(canvas->owner);
        mask.cam = camera;
        mask.waitTime = 0.2f;
        mask.ChangeSpeed = 10;
        return mask;
    }
    float Get(const char* name) const { return material->GetFloat(name); }
    /// Runs until the light no longer changes.
    void Close(GuideMask& mask) {
        mask.DoChangeEffect();
        RunFrames(5);
        // The loop stops at the first frame in which the radius does not shrink. During the wait
        // that would be at once, so five frames have to pass before it. The 3 is larger than the
        // starting radius of 2 and lets the first check succeed.
        for (float before = 3; before > Get("_Radius"); RunFrame()) before = Get("_Radius");
    }

    Ref<Shader> shader;
    Ref<Material> material;
    Ref<Camera> camera;
    Ref<SceneObject> target;
};

TEST_F(GuideMaskTest, ItClosesSlowerAtTheEnd) {
    GuideMask& mask = AddMask({100, 75, 100, 75});    // a quarter of the screen in each direction
    // The slow speed makes single steps small enough to measure.
    mask.ChangeSpeed = 1;
    mask.DoChangeEffect();    // its material is found at the start
    EXPECT_EQ(GuideMask::Instance, &mask);
    RunFrame();
    // The light stays at its full radius in the middle of the screen while the wait lasts.
    EXPECT_EQ(Get("_Radius"), 2);
    EXPECT_EQ(Get("_Center_X"), 0.5f);
    RunFrames(4);
    float before = Get("_Radius");
    RunFrame();
    EXPECT_NEAR(before - Get("_Radius"), 0.02f, 1e-5f);
    while (Get("_Radius") > 0.5f) RunFrame();
    before = Get("_Radius");
    RunFrame();
    // Below a radius of 0.5 a step is a twentieth of the earlier one, 0.001 instead of 0.02.
    EXPECT_NEAR(before - Get("_Radius"), 0.05f * 0.02f, 1e-5f);
    // From 0.5 down to 0.3536 takes about 147 steps of 0.001, so 400 frames are more than enough.
    for (int frame = 0; frame < 400; ++frame) RunFrame();
    // This is 0.25 times the square root of two, where 0.25 is the target's height of 75 over the
    // screen's 300. The factor makes the round end reach the corners instead of cutting them off.
    EXPECT_NEAR(Get("_Radius"), 0.3536f, 1e-4f);
    // The target is wider than high, so the light ends half its height inside of the left and right edge.
    EXPECT_NEAR(Get("_Center_X"), (100 + 37.5f) / 400, 1e-4f);
    // The two ends are 137.5 / 400 = 0.34375 and 162.5 / 400 = 0.40625. Vertically they coincide,
    // because the height is the shorter side.
    EXPECT_NEAR(Get("_Center_XR"), (200 - 37.5f) / 400, 1e-4f);
    EXPECT_NEAR(Get("_Center_Y"), (75 + 37.5f) / 300, 1e-4f);
    EXPECT_EQ(Get("_Center_YR"), Get("_Center_Y"));
}

TEST_F(GuideMaskTest, WhatItShowsIsLitAndTheRestIsDark) {
    for (const Rectangle& place :
         {Rectangle{40, 30, 160, 30}, Rectangle{300, 100, 24, 150}, Rectangle{180, 200, 40, 40}, Rectangle{0, 0, 400, 20}}) {
        SCOPED_TRACE(Format("{0} x {1}", place.width, place.height));
        GuideMask& mask = AddMask(place);
        Close(mask);
        Graphics::Render();
        const std::vector<Color32> pixels = Screen::ReadPixels();
        // The rows start at the bottom of the screen, like the rectangles, so y needs no flip.
        const auto isLit = [&](float x, float y) { return pixels[static_cast<int>(y) * 400 + static_cast<int>(x)].g > 250; };
        int lit = 0;
        for (int y = 0; y < 300; ++y)
            for (int x = 0; x < 400; ++x) lit += isLit(x, y);
        // The right and top edges are exclusive. With a width of 40 from x = 180 the last column
        // is 219, and 218 is tested, one pixel inside as on the left.
        for (const float x : {place.x + 1, place.x + place.width / 2, place.Right() - 2})
            for (const float y : {place.y + 1, place.y + place.height / 2, place.Top() - 2})
                EXPECT_TRUE(isLit(x, y)) << x << ' ' << y;
        // The light passes through the corners and is larger than the target. For a square it is a
        // circle of about 1.57 times the area, well below the limit of 2.5.
        EXPECT_LT(lit, place.width * place.height * 2.5f + 400);
        EXPECT_GT(lit, place.width * place.height);
        DestroyNow(&mask.owner);
        DestroyNow(target.Get());
    }
}

TEST_F(GuideMaskTest, ItFollowsWhatMoves) {
    GuideMask& mask = AddMask({100, 75, 60, 30});
    mask.DoChangeEffect();
    RunFrames(5);
    for (int frame = 0; frame < 5; ++frame) {
        RectOf(*target).SetAnchoredPosition(RectOf(*target).GetAnchoredPosition() + Vector2(20, 10));
        RunFrame();
        // The rectangle is measured from the middle of the canvas, so half the screen is added to
        // count from its corner.
        const Vector2 middle = RectOf(*target).GetRectInParent().Center() + Vector2(200, 150);
        // Both ends are fractions of the width 400, so their mean in pixels is the sum times 200.
        EXPECT_NEAR((Get("_Center_X") + Get("_Center_XR")) * 200, middle.x, 0.1f);
        EXPECT_NEAR(Get("_Center_Y") * 300, middle.y, 0.1f);
    }
    // A wide and a tall target, on a root of another shape.
    for (const Vector2& size : {Vector2(60, 30), Vector2(30, 60)}) {
        RectOf(*target).SetSizeDelta(size);
        // The ends are fractions of the root's size. On this root, 200 wide, the 60 x 30 target
        // has its ends 30 pixels apart, a fraction of 0.15, and the tall one has them apart only
        // vertically.
        SceneObject& half = Add("Half", {0, 0, 200, 300});
        mask.rootRect = &RectOf(half);
        RunFrame();
        const Vector2 ends(Get("_Center_XR") - Get("_Center_X"), Get("_Center_YR") - Get("_Center_Y"));
        EXPECT_NEAR(ends.x * 200, std::max(size.x - size.y, 0.0f), 0.01f);
        EXPECT_NEAR(ends.y * 300, std::max(size.y - size.x, 0.0f), 0.01f);
    }
}

TEST_F(GuideMaskTest, ItEndsWhenItsTargetOrCameraIsGone) {
    const std::function<void(GuideMask&)> losses[] = {
        [&](GuideMask&) { DestroyNow(target.Get()); },
        [](GuideMask& mask) { DestroyNow(&mask.owner); },
        [](GuideMask& mask) { mask.cam = nullptr; },
        [](GuideMask& mask) { mask.ma = nullptr; },
        [&](GuideMask&) {
            RectOf(*target).SetSizeDelta({0, 0});
        },
    };
    // One frame hits the effect during its wait, and five hit it while it is closing.
    for (const int frames : {1, 5}) {
        for (const auto& lose : losses) {
            GuideMask& mask = AddMask({100, 75, 100, 75});
            const Ref<GuideMask> alive = &mask;
            RunFrame();
            mask.DoChangeEffect();
            RunFrames(frames);
            lose(mask);
            RunFrames(20);
            // A target without size, or one that is gone, must not put an infinite or undefined
            // number into the shared material.
            EXPECT_TRUE(std::isfinite(Get("_Radius")) && std::isfinite(Get("_Center_X")));
            if (alive) DestroyNow(&alive->owner);
            if (target) DestroyNow(target.Get());
        }
    }
    CapturedLog log;
    // The image here has no guide material, so the start has to fail with a single message instead
    // of an error in each frame.
    SceneObject& plain = Show(R"({"rect": [0, 0, 50, 50], "components": [{"type": "Image"}, {"type": "GuideMask"}]})");
    plain.GetComponent<GuideMask>()->DoChangeEffect();
    RunFrame();
    EXPECT_EQ(log.Count("Can not find GuideMaskShader!"), 1);
}

}    // namespace
}    // namespace client
