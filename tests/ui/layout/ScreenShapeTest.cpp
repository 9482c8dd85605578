// Elements that fit themselves to the screen of the device, compared with places worked out by hand.
#include "core/util/RectExtensions.h"
#include "engine/bridge/LocalNativeLayer.h"
#include "engine/graphics/Screen.h"
#include "engine/ui/canvas/CanvasScaler.h"
#include "engine/ui/graphics/RawImage.h"
#include "ui/TemplateFixture.h"
#include "ui/layout/SafeAreaAdpater.h"

namespace client {
namespace {

class ScreenShapeTest : public TemplateFixture {
protected:
    // The installed action holds `this` and counts in `questions`, so it must be gone before the
    // fixture is.
    ~ScreenShapeTest() override { NativeLayer::Install(nullptr); }

    /// Sets the usable area that the phone reports: left, top, width, height, and the width and height of the whole screen.
    /// The client leaves 10 pixels at the bottom free.
    void Report(const std::string& area) {
        // Each report installs a new layer with a fixed answer, while `questions` goes on
        // counting.
        const auto phone = std::make_shared<LocalNativeLayer>();
        phone->SetAction("com.zolten.android.DeviceTool", "getNotchScreenInfo", [this, area](const NativeArguments&) {
            ++questions;
            return NativeValue(area);
        });
        NativeLayer::Install(phone);
    }
    static std::string OffsetsOf(SceneObject& object) {
        // Left, bottom, right and top, relative to the anchors; the last two are negative where
        // the object ends before them.
        const Vector2 min = RectOf(object).GetOffsetMin(), max = RectOf(object).GetOffsetMax();
        return Format("{0} {1} {2} {3}", min.x, min.y, max.x, max.y);
    }

    int questions = 0;
};

TEST_F(ScreenShapeTest, ANotchMovesWhatPlayersMustReach) {
    // The flag outlives the fixture, so if the test is repeated in one process, it runs the first
    // time and is skipped from then on.
    static bool isRepeated = false;
    if (std::exchange(isRepeated, true)) GTEST_SKIP() << "a safe area stays known until the process ends";
    RunFrame();    // at time 0, the adapter would ask twice
    Screen::Resize(2400, 1080);
    // The height is 10 more than that of the screen, which makes up for the 10 pixels left free at
    // the bottom.
    Report("0_0_2400_1090_2400_1080");    // the whole screen
    canvas->owner.AddComponent<CanvasScaler>()->referenceResolution = {1334, 750};
    SceneObject& buttons = Show(R"({"rect": [3, 3, 10, 10], "components": [{"type": "SafeAreaAdpater"}]})");
    int changes = 0;
    SafeAreaAdpater::SetSafeAreaChangeCallBack([&] { ++changes; });
    RunFrames(25);    // of 0.1 s
    // Three questions in 2.5 seconds: one at the start and one after each full second. The 15
    // frames further down are therefore enough to notice a new answer.
    EXPECT_EQ(questions, 3);
    EXPECT_EQ(OffsetsOf(buttons), "0 0 0 0");
    EXPECT_EQ(changes, 0);

    Report("80_0_2240_1080_2400_1080");
    RunFrames(15);
    // 80 pixels are free on both sides, as 2400 - 80 - 2240 = 80. That is 80 * 1334 / 2400 = 44.47
    // units, hence 44 and -45. The 10 pixels at the bottom are 5.6 units, hence 6.
    EXPECT_EQ(OffsetsOf(buttons), "44 6 -45 -1");
    EXPECT_EQ(changes, 1);
    // Adding 10 instead of 1 shows which callback ran: 1 + 10 = 11.
    SafeAreaAdpater::SetSafeAreaChangeCallBack([&] { changes += 10; });
    EXPECT_EQ(changes, 11) << "a late listener is called at once";
    SceneObject& later = Add("later", {0, 0, 20, 20});
    EXPECT_EQ(SafeAreaAdpater::Bind(later), SafeAreaAdpater::Bind(later));
    // No frame has run since `Bind`, so the known area must be applied at once. Binding twice must
    // not add a second adapter.
    EXPECT_EQ(OffsetsOf(later), "44 6 -45 -1");

    Report("");    // a host that does not know the area
    RunFrames(15);
    // An empty answer keeps the last known area and calls nobody.
    EXPECT_EQ(OffsetsOf(buttons), "44 6 -45 -1");
    EXPECT_EQ(changes, 11);
    // The callback refers to the local `changes` and would otherwise outlive it.
    SafeAreaAdpater::SetSafeAreaChangeCallBack({});
}

TEST_F(ScreenShapeTest, TheSideThatIsShortOfRoomDecidesTheScale) {
    // The reference has a ratio of 1334 / 750 = 1.78. A screen of 2400 by 1080 has 2.22, is short
    // of height and matches it with 1; 1024 by 768 has 1.33, is short of width and matches it with
    // 0.
    const std::tuple<int, int, float> cases[] = {{2400, 1080, 1}, {1024, 768, 0}, {1080, 2400, 0}};
    for (const auto& [width, height, match] : cases) {
        Screen::Resize(width, height);
        const Ref<SceneObject> pattern = Read(R"({"components": [
            {"type": "Canvas"}, {"type": "CanvasScaler", "referenceResolution": [1334, 750], "matchWidthOrHeight": 0.5}, {"type": "ResolutionAdapter"}],
            "children": [{"name": "inner", "components": [{"type": "Canvas"}, {"type": "CanvasScaler", "matchWidthOrHeight": 0.5}, {"type": "ResolutionAdapter"}]}]})");
        SceneObject& screen = Clone(*pattern);
        RunFrame();
        EXPECT_EQ(screen.GetComponent<CanvasScaler>()->matchWidthOrHeight, match) << width;
        // The inner canvas has the same adapter but keeps its value, since it is nested in another
        // canvas.
        EXPECT_EQ(screen.Find("inner")->GetComponent<CanvasScaler>()->matchWidthOrHeight, 0.5f);
        DestroyNow(&screen);
    }
}

TEST_F(ScreenShapeTest, APictureCoversItsFrame) {
    struct Case {
        Vector2 frame, size;
        bool mayShrink;
        float scale;
    };
    // The larger of the two ratios counts, so that no side stays uncovered: max(300 / 100, 150 /
    // 100) = 3. For 400 by 400 it is 0.75, which is raised to 1 unless shrinking is allowed. A
    // width of 0 in the frame or the picture leaves the scale at 1.
    const Case cases[] = {{{300, 150}, {100, 100}, false, 3},    {{300, 150}, {400, 400}, false, 1},
                          {{300, 150}, {400, 400}, true, 0.75f}, {{300, 150}, {100, 100}, true, 3},
                          {{0, 150}, {100, 100}, true, 1},       {{300, 150}, {0, 100}, true, 1}};
    for (const Case& each : cases) {
        SceneObject& frame =
            Show(Format(R"({"rect": [0, 0, {0}, {1}], "children": [{"rect": [0, 0, {2}, {3}],
            "components": [{"type": "ResolutionAdapterFixHeight", "is_limit_scale": {4}}]}]})",
                        each.frame.x, each.frame.y, each.size.x, each.size.y, each.mayShrink ? "true" : "false"));
        RunFrame();
        const Vector3 scale = frame.GetChildren()[0]->GetTransform().GetLocalScale();
        EXPECT_EQ(scale, Vector3(each.scale)) << each.size.x;
        // `Reset` must also undo the scale that the adapter has set.
        RectExtensions::Reset(RectOf(*frame.GetChildren()[0]));
        EXPECT_EQ(frame.GetChildren()[0]->GetTransform().GetLocalScale(), Vector3(1));
    }

    SceneObject& frame = Show(R"({"rect": [0, 0, 300, 150], "children": [
        {"name": "view", "components": [{"type": "ResolutionImageAdapter", "rawimage": "view/picture", "is_limit_scale": true}],
         "children": [{"name": "picture", "rect": [5, 5, 7, 7], "components": [{"type": "RawImage"}]}]}]})");
    const Ref<Texture> texture = Texture::Create(100, 200);
    auto& picture = *frame.Find("view/picture")->GetComponent<RawImage>();
    picture.SetTexture(texture);
    RunFrames(2);
    EXPECT_EQ(PlaceOf(*frame.Find("view")), Rectangle(0, 0, 300, 150));
    // The scale follows from the size of the texture, not from the rectangle of 7 by 7: max(300 /
    // 100, 150 / 200) = 3.
    EXPECT_EQ(picture.GetTransform().GetLocalScale(), Vector3(3));
    EXPECT_EQ(PlaceOf(picture.owner).Center(), Vector2(150, 75));
}

}    // namespace
}    // namespace client
