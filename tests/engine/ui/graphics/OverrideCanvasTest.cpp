#include "engine/ui/UIFixture.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/canvas/CanvasScaler.h"
#include "engine/ui/graphics/Mask.h"
#include "engine/ui/graphics/SrpGraphic.h"
#include "engine/ui/graphics/Text.h"
#include "support/AllocationCounter.h"

namespace engine {
namespace {

/// Graphics that are drawn in their own order, apart from their canvas.
class OverrideCanvasTest : public UIFixture {
protected:
    OverrideCanvasTest() : UIFixture(false) {
        SceneObject::Create("Camera").AddComponent<Camera>()->clearMode = CameraClear::Color;
        SceneObject::Create("UILayer", &SceneObject::Create("GameRoot"));
        Graphic::CanvasTemplate = SceneObject::CreateTemplate("Canvas");
        Graphic::CanvasTemplate->AddComponent<Canvas>();
        Graphic::createOverrideCanvasCallback = [this](Canvas& made) { madeCanvases.push_back(made.owner.name); };
    }
    ~OverrideCanvasTest() override {
        Graphic::CanvasTemplate = nullptr;
        Graphic::createOverrideCanvasCallback = nullptr;
    }

    static std::vector<Color32> Draw() {
        UI::Update();
        Graphics::Render();
        return Screen::ReadPixels();
    }
    static Color32 PixelAt(int x, int y) { return Draw()[y * 400 + x]; }
    static std::string FindHit() {
        const Ref<PointerEventData> data = MakeAsset<PointerEventData>();
        data->position = {50, 50};
        std::vector<RaycastResult> results;
        EventSystem::Current()->RaycastAll(*data, results);
        return results.empty() ? "" : results.front().sceneObject->name;
    }
    static int CountDifferences(const std::vector<Color32>& a, const std::vector<Color32>& b) {
        int count = 0;
        for (std::size_t i = 0; i < a.size(); ++i)
            count += std::abs(a[i].r - b[i].r) + std::abs(a[i].g - b[i].g) + std::abs(a[i].b - b[i].b) > 4;
        return count;
    }

    const Color32 red{255, 0, 0, 255}, green{0, 255, 0, 255}, blue{0, 0, 255, 255};
    std::vector<std::string> madeCanvases;
};

TEST_F(OverrideCanvasTest, ElementsLookTheSameAsOnTheirOwnCanvas) {
    canvas->SetScaleFactor(1.3f);
    SceneObject& view = Add("view", {20, 20, 160, 120});
    view.AddComponent<RectMask2D>();
    SceneObject& group = Add("group", view, {10, 10, 140, 100});
    group.AddComponent<CanvasGroup>()->SetAlpha(0.7f);
    AddImage(group, {0.2f, 0.5f, 0.4f, 1});
    SceneObject& turned = Add("turned", group, {20.3f, 30.6f, 80, 40});
    turned.GetTransform().SetLocalEuler({0, 0, 20});
    AddImage(turned, {0.9f, 0.3f, 0.1f, 1});
    SceneObject& label = Add("label", group, {10.4f, 50.7f, 200, 30});    // its end is cut off
    Text& text = *label.AddComponent<Text>();
    text.SetText("一二三四五六七八九十");
    SceneObject& mirrored = Add("mirrored", {150, 20, 100, 60});
    mirrored.GetTransform().SetLocalScale({-1.5f, 1, 1});
    mirrored.AddComponent<Text>()->SetText("左右");
    // Letters that are rotated or scaled are not aligned to pixels.
    SceneObject& slanted = Add("slanted", {200.4f, 100.3f, 90, 40});
    slanted.GetTransform().SetLocalEuler({0, 0, 10});
    slanted.AddComponent<Text>()->SetText("斜的");
    SceneObject& shrunk = Add("shrunk", {200.4f, 150.3f, 90, 40});
    shrunk.GetTransform().SetLocalScale({0.8f, 0.8f, 1});
    shrunk.AddComponent<Text>()->SetText("小的");

    const std::vector<Color32> plain = Draw();
    ASSERT_GT(CountDifferences(plain, std::vector<Color32>(plain.size(), plain[0])), 5000);
    const std::vector<Graphic*> graphics = canvas->owner.GetComponentsInChildren<Graphic>();
    for (Graphic* graphic : graphics) graphic->SetUseOverrideCanvas(true);
    EXPECT_EQ(CountDifferences(Draw(), plain), 0);
    EXPECT_THAT(madeCanvases, testing::ElementsAre("GraphicCanvas_0"));
    for (Graphic* graphic : graphics) ASSERT_TRUE(graphic->srpGraphic) << graphic->owner.name;

    // The scale of the override canvas makes no difference.
    graphics[0]->srpGraphic->GetCanvas()->SetScaleFactor(2);
    EXPECT_EQ(CountDifferences(Draw(), plain), 0);

    // The proxies follow every change of the original graphics. When these are changed back, the picture is the same again.
    const auto change = [&](bool isBack) {
        RectOf(view).SetAnchoredPosition(RectOf(view).GetAnchoredPosition() + Vector2(isBack ? -7 : 7, 0));
        text.SetText(isBack ? "一二三四五六七八九十" : "别的");
        group.GetComponent<CanvasGroup>()->SetAlpha(isBack ? 0.7f : 0.2f);
        label.SetSiblingIndex(isBack ? 1 : 0);
    };
    change(false);
    const std::vector<Color32> changed = Draw();
    EXPECT_GT(CountDifferences(changed, plain), 1000);
    for (Graphic* graphic : graphics) graphic->SetUseOverrideCanvas(false);
    EXPECT_EQ(CountDifferences(Draw(), changed), 0) << "drawn on their own canvas, they look as their proxies did";
    for (Graphic* graphic : graphics) graphic->SetUseOverrideCanvas(true);
    change(true);
    EXPECT_EQ(CountDifferences(Draw(), plain), 0);
}

TEST_F(OverrideCanvasTest, TheirOrderDecidesWhichElementIsOnTop) {
    Image& first = AddImage(Add("first", {0, 0, 100, 100}), {1, 0, 0, 1});
    Image& second = AddImage(Add("second", {0, 0, 100, 100}), {0, 1, 0, 1});
    AddImage(Add("last", {0, 0, 100, 100}), {0, 0, 1, 1});
    EXPECT_EQ(PixelAt(50, 50), blue);
    second.SetOverrideCanvasOrder(5);
    second.SetUseOverrideCanvas(true);
    first.SetOverrideCanvasOrder(5);
    first.SetUseOverrideCanvas(true);
    EXPECT_EQ(PixelAt(50, 50), green) << "on one canvas the tree decides, not the age";
    EXPECT_EQ(FindHit(), "second");
    EXPECT_THAT(madeCanvases, testing::ElementsAre("GraphicCanvas_5"));
    EXPECT_EQ(first.OverrideCanvas(), second.OverrideCanvas());
    first.SetOverrideCanvasOrder(6);
    EXPECT_EQ(PixelAt(50, 50), red);
    EXPECT_EQ(FindHit(), "first");

    const Ref<SrpGraphic> proxy = first.srpGraphic;
    first.SetIsForceRenderingOff(true);
    EXPECT_EQ(PixelAt(50, 50), green);
    first.SetEnabled(false);
    first.SetEnabled(true);
    EXPECT_EQ(PixelAt(50, 50), green) << "its new proxy knows that it is hidden";
    first.SetIsForceRenderingOff(false);
    EXPECT_EQ(PixelAt(50, 50), red);
    first.SetUseOverrideCanvas(false);
    EXPECT_FALSE(first.srpGraphic);
    second.owner.SetActive(false);
    EXPECT_EQ(PixelAt(50, 50), blue);
    FinishDestroys();
    EXPECT_FALSE(proxy);
    EXPECT_EQ(Scene::Find("GameRoot/UILayer/GraphicCanvas_6")->GetChildren().size(), 0u);

    second.owner.SetActive(true);
    for (const bool isOn : {false, true}) {
        Scene::Find("GameRoot/UILayer")->SetActive(isOn);
        EXPECT_EQ(PixelAt(50, 50), isOn ? green : blue);
    }

    // If the canvas is destroyed, a new one is created. If there is no place for that, the graphic is drawn as usual.
    DestroyNow(&second.OverrideCanvas()->owner);
    EXPECT_EQ(PixelAt(50, 50), green);
    DestroyNow(Scene::Find("Canvas/last"));
    EXPECT_EQ(PixelAt(50, 50), green);
    DestroyNow(Scene::Find("GameRoot"));
    EXPECT_EQ(PixelAt(50, 50), green);
}

TEST_F(OverrideCanvasTest, AtTheSameOrderTheOrderOfTheirCanvasesDecides) {
    Canvas& later = AddCanvas("Later", nullptr);
    canvas->SetSortingOrder(3);
    Image& below = AddImage(Add("below", later.owner, {0, 0, 100, 100}), {1, 0, 0, 1});
    Image& above = AddImage(Add("above", {0, 0, 100, 100}), {0, 1, 0, 1});
    for (Image* image : {&below, &above}) {
        image->SetOverrideCanvasOrder(9);
        image->SetUseOverrideCanvas(true);
    }
    EXPECT_EQ(PixelAt(50, 50), green);
    EXPECT_EQ(FindHit(), "above");
}

TEST_F(OverrideCanvasTest, ElementsOnAHiddenCanvasTakeNoTaps) {
    Image& badge = AddImage(Add("badge", {0, 0, 100, 100}));
    AddImage(Add("panel", {0, 0, 100, 100}));
    badge.SetOverrideCanvasOrder(5);
    badge.SetUseOverrideCanvas(true);
    UI::Update();
    EXPECT_EQ(FindHit(), "badge");
    SceneObject& shared = badge.OverrideCanvas()->owner;
    shared.AddComponent<CanvasGroup>()->SetAlpha(0);
    EXPECT_EQ(FindHit(), "panel");
    shared.GetComponent<CanvasGroup>()->SetAlpha(1);
    EXPECT_EQ(FindHit(), "badge");
    shared.SetActive(false);
    EXPECT_EQ(FindHit(), "panel");
}

TEST_F(OverrideCanvasTest, ASteadyFrameAllocatesNothing) {
    for (int i = 0; i < 20; ++i) {
        SceneObject& row = Add("row", {0, i * 15.0f, 100, 14});
        AddImage(row).SetUseOverrideCanvas(true);
        Text& text = *Add("text", row, {0, 0, 100, 14}).AddComponent<Text>();
        text.SetText("第");
        text.SetUseOverrideCanvas(true);
    }
    int before = 0;
    for (int frame = 0; frame < 20; ++frame) {
        if (frame == 10) before = CountAllocations();
        RectOf(*Scene::Find("Canvas/row")).SetAnchoredPosition({50 + frame % 2, 7});
        UI::Update();
    }
    EXPECT_EQ(CountAllocations(), before);
}

TEST_F(OverrideCanvasTest, AMaskClipsOnlyTheContentOnItsOwnCanvas) {
    SceneObject& frame = Add("frame", {0, 0, 50, 100});
    AddImage(frame, {1, 0, 0, 1});
    frame.AddComponent<Mask>();
    Image& content = AddImage(Add("content", frame, {0, 0, 100, 50}), {0, 1, 0, 1});
    const Color32 nothing = PixelAt(75, 25);
    EXPECT_EQ(PixelAt(25, 25), green);
    frame.GetComponent<Image>()->SetUseOverrideCanvas(true);
    frame.GetComponent<Image>()->SetOverrideCanvasOrder(5);
    EXPECT_EQ(PixelAt(75, 25), nothing);
    EXPECT_EQ(PixelAt(25, 25), green);
    EXPECT_FALSE(frame.GetComponent<Image>()->srpGraphic);
    content.SetUseOverrideCanvas(true);
    EXPECT_EQ(PixelAt(75, 25), green) << "like a graphic on a canvas with its own order";
    content.SetUseOverrideCanvas(false);
    EXPECT_EQ(PixelAt(75, 25), nothing);
}

TEST_F(OverrideCanvasTest, HidingAnElementHidesItsChainOfProxies) {
    Image& image = AddImage(Add("image", {0, 0, 10, 10}));
    image.SetUseOverrideCanvas(true);
    UI::Update();
    image.srpGraphic->SetOverrideCanvasOrder(1);
    image.srpGraphic->SetUseOverrideCanvas(true);
    EXPECT_EQ(PixelAt(5, 5), Color32(255, 255, 255, 255));
    Graphic* chain[] = {&image, image.srpGraphic.Get(), image.srpGraphic->srpGraphic.Get()};
    for (const bool isOff : {true, false}) {
        image.SetIsForceRenderingOff(isOff);
        for (Graphic* graphic : chain) EXPECT_EQ(graphic->GetRenderer().IsCulled(), isOff);
    }
}

}    // namespace
}    // namespace engine
